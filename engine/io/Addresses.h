#pragma once

#include "engine/io/Result.h"

#include <string>
#include <string_view>
#include <vector>

/// The IPv4 addresses that the system's resolver gives for a host name, at least one. Blocks.
Result<std::vector<std::string>> ResolveAddresses(const std::string& host);

/// The same for the name of this machine.
Result<std::vector<std::string>> OwnAddresses();

/// The text with web addresses as others may see them: "http://user:password@host" loses what stands before the "@".
std::string WithoutCredentials(std::string_view text);

#pragma once

#include "engine/io/Result.h"

#include <string>
#include <string_view>
#include <vector>

/// Looks up the IPv4 addresses of a host name, at least one. Blocks.
Result<std::vector<std::string>> ResolveAddresses(const std::string& host);

/// Looks up the IPv4 addresses of this machine's own name. Blocks.
Result<std::vector<std::string>> OwnAddresses();

/// The text with web addresses as others may see them: "http://user:password@host" loses what stands before the "@".
std::string WithoutCredentials(std::string_view text);

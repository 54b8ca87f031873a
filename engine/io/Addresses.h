#pragma once

#include "engine/io/Result.h"

#include <string>
#include <vector>

/// The IPv4 addresses that the system's resolver gives for a host name, at least one. Blocks.
Result<std::vector<std::string>> ResolveAddresses(const std::string& host);

/// The same for the name of this machine.
Result<std::vector<std::string>> OwnAddresses();

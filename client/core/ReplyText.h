#pragma once

#include <optional>
#include <string>
#include <string_view>

/// Percent escapes and "+", as in an address, become what they stand for.
std::string DecodeAddress(std::string_view text);

/// Makes the web back end's reply what its sender meant: percent escapes and "+" as in an address, then backslash
/// escapes. None when a backslash stands before something that it cannot escape.
std::optional<std::string> DecodeReply(std::string_view reply);

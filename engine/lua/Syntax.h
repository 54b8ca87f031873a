#pragma once

#include <string>
#include <string_view>

/// Compiles a script without running it. Returns the error with its line, empty when there is none. Needs no
/// open script state.
std::string SyntaxError(std::string_view source, const std::string& name);

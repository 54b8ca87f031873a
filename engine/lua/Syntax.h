#pragma once

#include <string>
#include <string_view>

/// What keeps the script from being compiled, with its line; empty when nothing does. Runs nothing, and needs no
/// open script state.
std::string SyntaxError(std::string_view source, const std::string& name);

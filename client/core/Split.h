#pragma once

#include <string_view>
#include <vector>

/// Splits a text at each separator. Keeps empty pieces; they refer to the text.
std::vector<std::string_view> Split(std::string_view text, char mark);

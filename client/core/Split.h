#pragma once

#include <string_view>
#include <vector>

/// The pieces of a text between the marks, empty ones too. They refer to the text.
std::vector<std::string_view> Split(std::string_view text, char mark);

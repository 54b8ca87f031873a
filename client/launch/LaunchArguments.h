#pragma once

#include <string>
#include <string_view>
#include <vector>

/// What a PC platform started the program with.
namespace LaunchArguments
{

/// The program's path, then the other arguments in one text: what starts the game anew.
std::vector<std::string> ForRestart();

/// Without white space at both ends.
std::string Trim(std::string_view text);

} // namespace LaunchArguments

#include "client/launch/LaunchArguments.h"

#include "engine/device/Device.h"

#include <utility>

std::string LaunchArguments::Trim(std::string_view text)
{
    constexpr std::string_view c_space = " \t\r\n";
    const std::size_t start = text.find_first_not_of(c_space);
    return start == text.npos ? std::string()
                              : std::string(text.substr(start, text.find_last_not_of(c_space) + 1 - start));
}

std::vector<std::string> LaunchArguments::ForRestart()
{
    std::string program, others;
    // Not every system gives its programs that ending, but all of them name the program first.
    for (bool isFirst = true; const std::string& argument : Device::commandLine)
        if (std::exchange(isFirst, false) || argument.find(".exe") != argument.npos)
            program = argument;
        else
            others += argument + " ";
    return {Trim(program), Trim(others)};
}

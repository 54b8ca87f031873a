#pragma once

#include <string>
#include <string_view>
#include <vector>

/// Compiles a script without running it. Returns the error with its line, empty when there is none. Needs no
/// open script state.
std::string SyntaxError(std::string_view source, const std::string& name);

/// Use of a global variable in a script.
struct GlobalUse
{
    std::string name; ///< with the members asked for in turn if it is `native`, such as "native.Key.Space"
    int line;
    bool isSet; ///< assigned there, else read
};

/// Lists the global variables that a script uses, without running it; none of one that does not compile.
std::vector<GlobalUse> FindGlobals(std::string_view source);

#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

/// Compiles a script without running it. Returns the error with its line, empty when there is none. Needs no
/// open script state.
std::string SyntaxError(std::string_view source, const std::string& name);

/// Name from outside that a script uses.
struct GlobalUse
{
    enum Kind : std::uint8_t
    {
        Read,   ///< a global variable
        Set,    ///< one that the script assigns
        Native, ///< members of `native`, such as "Key.Space"
        Module, ///< what `require` is called with
        Part    ///< "position.x", assigned as a part of what `transform` has given
    };
    std::string name;
    int line;
    Kind kind;
};

/// Lists the global names that a script uses, in the order of its lines, without running it; none of one that does not compile.
std::vector<GlobalUse> FindGlobals(std::string_view source);

#pragma once

#include <string>
#include <string_view>

/// Normalises the name of an asset; only Latin letters change.
inline std::string LowerCase(std::string_view name)
{
    std::string lower(name);
    for (char& c : lower)
        if (c >= 'A' && c <= 'Z')
            c += 'a' - 'A';
    return lower;
}

inline std::string_view WithoutExtension(std::string_view name)
{
    return name.substr(0, name.rfind('.'));
}

#pragma once

#include <string>

/// What the start and the content update share.
class UpdateUtility
{
public:
    /// Time since 1970 in units of 100 ns; makes each address new to whoever caches it.
    static std::string GetTimeTicks();
};

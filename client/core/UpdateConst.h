#pragma once

#include <cstdint>
#include <string>

/// Texts that are shown without the scripts, above all before them.
struct UpdateConst
{
    /// Returns the id itself when it has no text.
    static std::string GetLanguage(std::int32_t id);
};

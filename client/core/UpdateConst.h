#pragma once

#include <cstdint>
#include <string>

/// The texts shown before and around the scripts.
struct UpdateConst
{
    /// The id itself where there is no text for it.
    static std::string GetLanguage(std::int32_t id);
};

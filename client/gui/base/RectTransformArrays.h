#pragma once

#include "engine/ui/RectTransform.h"

namespace XGUI
{

/// List of positions inside a list of such lists, in a form that content can store.
struct RectTransformArrays
{
    std::vector<Ref<RectTransform>> Array;

    explicit RectTransformArrays(std::int32_t length = 1)
    {
        constexpr std::int32_t c_longest = 10'000;
        if (length < 0 || length > c_longest)
            throw std::invalid_argument("A list of positions has from 0 to 10000, not " +
                                        std::to_string(length));
        Array.resize(static_cast<std::size_t>(length));
    }
    std::int32_t Length() const { return static_cast<std::int32_t>(Array.size()); }
    Ref<RectTransform>& operator[](std::int32_t index) { return Array.at(static_cast<std::size_t>(index)); }

    REGISTERED_VALUE(RectTransformArrays)
};

} // namespace XGUI

#pragma once

#include "engine/objects/Math.h"

#include <optional>

/// Colour that a text gets back when it is not grey any more, after it was given another one. A fade changes only the
/// alpha of what shows, which may be the grey one.
inline Color OwnColor(const std::optional<Color>& own, Color shown, Color given)
{
    const bool isFade = given.a != shown.a && given.r == shown.r && given.g == shown.g && given.b == shown.b;
    return own && isFade ? Color{own->r, own->g, own->b, given.a} : given;
}

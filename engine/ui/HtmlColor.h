#pragma once

#include "engine/objects/Math.h"

/// Reads "#" with three, four, six or eight hexadecimal digits, or one of the common colour names. False, with
/// the colour as it was, for anything else.
bool ParseHtmlColor(std::string_view text, Color& color);

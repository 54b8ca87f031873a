#pragma once

#include "engine/ui/Canvas.h"

/// A screen with one of nearly everything, for pictures and for counting what it draws.
void BuildSampleScreen(Canvas& canvas);

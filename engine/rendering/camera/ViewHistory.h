#pragma once

#include "engine/rendering/camera/View.h"

/// Views of the last frame's cameras, for code that asks whether something was visible.
namespace ViewHistory
{
void Add(const View& view);
/// Ends the list of the current frame, which becomes that of the last frame.
void EndFrame();
bool Saw(const Bounds& bounds, int layer);
void Clear();
} // namespace ViewHistory

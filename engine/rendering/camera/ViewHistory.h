#pragma once

#include "engine/rendering/camera/View.h"

/// What the cameras of the last frame saw, for everything that asks whether it was in view.
namespace ViewHistory
{
void Add(const View& view);
/// From now on the views added since the last call are those of the last frame.
void EndFrame();
bool Saw(const Bounds& bounds, int layer);
void Clear();
} // namespace ViewHistory

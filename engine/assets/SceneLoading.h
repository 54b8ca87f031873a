#pragma once

#include "engine/objects/Object.h"

/// What a scene leads to is made while it loads, a little in each frame, so that no frame is long when it opens.
namespace SceneLoading
{
/// Lets a layer above make more of it ready, such as a material's programs. `prepare` gets each asset as it is made.
void Add(void (*prepare)(Object& asset));
} // namespace SceneLoading

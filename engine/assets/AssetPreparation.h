#pragma once

#include "engine/objects/Object.h"

/// What a request leads to is made before the request is done, a little in each frame, so that no frame is long when a
/// scene opens or a body appears.
namespace AssetPreparation
{
/// Lets a layer above make more of it ready, such as a material's programs. `prepare` gets each asset as it is made.
void Add(void (*prepare)(Object& asset));
} // namespace AssetPreparation

#pragma once

#include "engine/objects/Object.h"

/// Assets that a request refers to are created before the request is done, a few in each frame, so that no
/// frame is long when a scene opens or a body appears.
namespace AssetPreparation
{
/// Adds a function that prepares each new asset further, such as a material's programs. At program start.
void Add(void (*prepare)(Object& asset));
/// Adds a function that tells whether what was prepared is ready. A scene opens only then. At program start.
void AddCheck(bool (*isReady)());
/// Whether all that was prepared is ready to be drawn.
bool IsReady();
} // namespace AssetPreparation

#pragma once

#include "engine/objects/SceneObject.h"

/// Hides the object that others are copied from. Loaded templates stay as they are, since they are shared.
inline void HideTemplate(SceneObject* original)
{
    if (original && !original->isTemplate())
        original->SetActive(false);
}

#pragma once

#include "engine/objects/SceneObject.h"

/// What copies are made of does not show itself. One that was loaded stays as it is: it belongs to everybody.
inline void HideTemplate(SceneObject* original)
{
    if (original && !original->isTemplate())
        original->SetActive(false);
}

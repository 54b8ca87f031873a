#pragma once

#include "engine/objects/MadeAtRuntime.h"
#include "engine/objects/SceneObject.h"

/// Copies a template for a widget that fills itself at run time. Copies of the widget come without the item.
inline SceneObject* MakeItem(const SceneObject* original, Transform* parent)
{
    SceneObject* item = Instantiate(original, parent);
    item->AddComponent<MadeAtRuntime>();
    return item;
}

#pragma once

#include "engine/objects/SceneObject.h"

/// Ends text input in a list row, so that it is complete before the row shows another item.
void EndTyping(const SceneObject* row);

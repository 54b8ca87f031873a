#pragma once

#include "engine/objects/SceneObject.h"

/// Creates a hidden scene object that survives scene changes, for services that live as long as the program.
SceneObject* MakePersistentObject(std::string name, Transform* parent = nullptr);

/// Returns the object with that name, or creates it: messages from outside find it by name.
SceneObject* FindPersistentObject(const std::string& name);

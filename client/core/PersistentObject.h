#pragma once

#include "engine/objects/SceneObject.h"

/// A hidden scene object that scene changes leave alone, for a service that lives as long as the program.
SceneObject* MakePersistentObject(std::string name, Transform* parent = nullptr);

/// The same, or the object that bears the name already: messages from outside go to it by name.
SceneObject* FindPersistentObject(const std::string& name);

#pragma once

#include "client/assets/ObjectLoad.h"
#include "engine/objects/State.h"

/// Templates of fights' texts, loaded once and held until `Release`.
struct TextTemplates
{
    /// Null until the template is loaded; the first call starts the load.
    static SceneObject* Copy(const std::string& path);
    static void Load(const std::string& path);
    static void Release();
};

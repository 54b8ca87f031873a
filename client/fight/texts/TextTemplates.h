#pragma once

#include "client/assets/ObjectLoad.h"
#include "engine/objects/State.h"

/// The templates of fights' texts, kept until somebody lets them go.
struct TextTemplates
{
    /// None until it is loaded, which the first call begins.
    static SceneObject* Copy(const std::string& path);
    static void Load(const std::string& path);
    static void Release();
};

#pragma once

#include "engine/rendering/materials/Shader.h"

/// Shaders of effects in content, by the effects' names for them.
class PostProcessResources : public Asset
{
    REGISTERED(PostProcessResources)

public:
    std::map<std::string, Ref<Shader>> shaders;
    std::map<std::string, Ref<Texture>> textures;

    Shader* GetShader(const std::string& name) const;
};

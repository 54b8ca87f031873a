#pragma once

#include "engine/rendering/materials/Shader.h"

/// The shaders of effects that content brings, by the names that the effects know.
class PostProcessResources : public Asset
{
    REGISTERED(PostProcessResources)

public:
    std::map<std::string, Ref<Shader>> shaders;
    std::map<std::string, Ref<Texture>> textures;

    Shader* GetShader(const std::string& name) const;
};

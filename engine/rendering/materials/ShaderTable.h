#pragma once

#include "engine/rendering/materials/Shader.h"

/// What is known of a shader by its name alone: content files only name it.
struct ShaderEntry
{
    std::string name;
    std::string program; ///< how the device draws it: "lit", "interface/gray" and so on
    int renderQueue = 2000;
    int passCount = 1;
    std::vector<ShaderProperty> properties;
    std::vector<std::string> keywords;
    bool isBuiltIn = false; ///< there without any bundle
    bool glowsBehindWalls = false;
};

const std::vector<ShaderEntry>& ShaderEntries();
const ShaderEntry* FindShaderEntry(std::string_view name);

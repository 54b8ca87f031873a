#pragma once

#include "engine/rendering/materials/Shader.h"

/// Data of a known shader: content files contain only its name.
struct ShaderEntry
{
    std::string name;
    std::string program; ///< GPU program: "lit", "interface/gray" and so on
    int renderQueue = 2000;
    int passCount = 1;
    std::vector<ShaderProperty> properties;
    std::vector<std::string> keywords;
    bool isBuiltIn = false; ///< available without any bundle
    bool glowsBehindWalls = false;
};

const std::vector<ShaderEntry>& ShaderEntries();
/// How often it draws an object: what files and scripts say, within reason.
int PassesOf(const Shader& shader);
const ShaderEntry* FindShaderEntry(std::string_view name);
/// Whether one of them has a property or a keyword of that name.
bool IsShaderName(std::string_view name);

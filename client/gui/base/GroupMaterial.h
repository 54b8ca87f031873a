#pragma once

#include "engine/rendering/materials/Material.h"

/// Material shared by all widgets of a group. Created from the shader at the first use, and again after it was
/// destroyed; null without the shader.
Material* GroupMaterial(std::map<std::string, Ref<Material>>& materials, const std::string& group,
                        const std::string& shaderName);

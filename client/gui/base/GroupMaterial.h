#pragma once

#include "engine/rendering/materials/Material.h"

/// The one that all widgets of a group share. Made from the shader at the first need, and again when it was
/// destroyed; none without the shader.
Material* GroupMaterial(std::map<std::string, Ref<Material>>& materials, const std::string& group,
                        const std::string& shaderName);

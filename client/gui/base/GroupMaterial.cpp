/*
 * Keeps one material per group name in the caller's map.
 */
#include "client/gui/base/GroupMaterial.h"

#include "client/assets/XShader.h"

Material* GroupMaterial(std::map<std::string, Ref<Material>>& materials, const std::string& group,
                        const std::string& shaderName)
{
    // A reference into the map, so the assignment below fills the shared entry; while the shader
    // is missing it stays null and the next call tries again.
    Ref<Material>& material = materials[group];
    Shader* shader = material ? nullptr : XShader::GetShader(shaderName);
    if (shader)
    {
        material = New<Material>(shader);
        material->setName(group);
    }
    return material;
}

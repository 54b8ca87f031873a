/*
 * Switches materials to alpha blending and later writes back the values it noted for them.
 * Restoring empties the list, so a second call changes nothing.
 */
#include "client/avatar/looks/BlendedMaterials.h"

static const PropertyId c_source("_SrcBlend"), c_destination("_DstBlend"), c_alphaTest("_ALPHATEST_ON"),
    c_alphaBlend("_ALPHABLEND_ON");

void BlendedMaterials::Add(Ref<Material> material)
{
    // Noted before anything is changed. A material added twice would be noted the second time with
    // its switched values, and those would be written back last.
    m_MaterialInfos.push_back({material, material->renderQueue(), material->GetFloat(c_source),
                               material->GetFloat(c_destination), material->IsKeywordEnabled(c_alphaTest)});
    material->EnableKeyword(c_alphaBlend);
    material->DisableKeyword(c_alphaTest);
    material->SetFloat(c_source, 5);       // by its alpha
    material->SetFloat(c_destination, 10); // by what its alpha leaves
    material->setRenderQueue(3000);
}

void BlendedMaterials::Restore()
{
    for (const MaterialInfo& info : std::exchange(m_MaterialInfos, {}))
    {
        // The material may be gone by now.
        if (!info.material)
            continue;
        if (info.isAlphaTest)
            info.material->EnableKeyword(c_alphaTest);
        info.material->SetFloat(c_source, info.srcBlend);
        info.material->SetFloat(c_destination, info.dstBlend);
        info.material->setRenderQueue(info.queue);
    }
}

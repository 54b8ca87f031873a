#pragma once

#include "engine/rendering/materials/Material.h"

/// Materials that are drawn as transparent ones for a while, as long as their object fades.
class BlendedMaterials
{
public:
    /// Switches it, and remembers how it was.
    void Add(Ref<Material> material);
    void Restore();

private:
    struct MaterialInfo
    {
        Ref<Material> material;
        int queue;
        float srcBlend;
        float dstBlend;
        bool isAlphaTest;
    };

    std::vector<MaterialInfo> m_MaterialInfos;
};

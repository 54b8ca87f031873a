#pragma once

#include "engine/rendering/materials/Material.h"
#include "engine/rendering/materials/Mesh.h"

/// Group of meshes or materials of a streamed scene. Each group is an asset of its own.
class XStreamingRefGroup : public Asset
{
    REGISTERED(XStreamingRefGroup)

public:
    std::int16_t id = 0; ///< id in the asset's name
    float size = 0;      ///< stored for tools
};

class XStreamingMeshRefGroup : public XStreamingRefGroup
{
    REGISTERED(XStreamingMeshRefGroup)

public:
    std::vector<Ref<Mesh>> meshes;
};

class XStreamingMaterialRefGroup : public XStreamingRefGroup
{
    REGISTERED(XStreamingMaterialRefGroup)

public:
    std::vector<Ref<Material>> materials;
};

#pragma once

#include "engine/rendering/materials/Material.h"
#include "engine/rendering/materials/Mesh.h"

/// A numbered part of what a streamed scene is drawn with. Each is an asset of its own.
class XStreamingRefGroup : public Asset
{
    REGISTERED(XStreamingRefGroup)

public:
    std::int16_t id = 0; ///< the number in the asset's name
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

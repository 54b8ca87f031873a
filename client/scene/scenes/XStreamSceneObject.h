#pragma once

#include "engine/rendering/renderers/Renderer.h"

/// Component of each streamed template: sets the lightmaps of its renderers.
class XStreamSceneObject : public Component
{
    REGISTERED(XStreamSceneObject)

public:
    class ObjectInfo : public Counted
    {
        REGISTERED(ObjectInfo)

    public:
        Ref<Renderer> renderer;
        std::int32_t lightmapIndex = -1; ///< index among the scene's own lightmaps
        Vector4 lightmapScaleOffset{0};
    };

    Ref<Component> lodGroup; ///< stored for tools
    std::vector<Ref<ObjectInfo>> infos;

protected:
    void Start() override;
};

#pragma once

#include "engine/rendering/renderers/Renderer.h"

/// On each template that streams in: gives its renderers their places in the scene's baked light.
class XStreamSceneObject : public Component
{
    REGISTERED(XStreamSceneObject)

public:
    class ObjectInfo : public Counted
    {
        REGISTERED(ObjectInfo)

    public:
        Ref<Renderer> renderer;
        std::int32_t lightmapIndex = -1; ///< among the scene's own
        Vector4 lightmapScaleOffset{0};
    };

    Ref<Component> lodGroup; ///< stored for tools
    std::vector<Ref<ObjectInfo>> infos;

protected:
    void Start() override;
};

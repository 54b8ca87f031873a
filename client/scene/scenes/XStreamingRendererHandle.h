#pragma once

#include "engine/objects/Component.h"

/// On a renderer of a streamed scene: where its mesh and materials are found once they have come.
class XStreamingRendererHandle : public Component
{
    REGISTERED(XStreamingRendererHandle)

public:
    /// A place in a numbered group.
    struct ReferenceInfo
    {
        std::int16_t referenceGroupId = 0;
        std::int16_t referenceIndex = 0;

        REGISTERED_VALUE(ReferenceInfo)

        static const ReferenceInfo Empty;
        bool isEmpty() const { return referenceGroupId < 0 || referenceIndex < 0; }
    };

    ReferenceInfo meshId;
    std::vector<ReferenceInfo> materialIds; ///< one for each of the renderer's materials
    float boundSize = -1;                   ///< stored for tools
};

/// Marks an object of a streamed scene below which the template of its name is to stand.
class XStreamingPrefabHandle : public Component
{
    REGISTERED(XStreamingPrefabHandle)
};

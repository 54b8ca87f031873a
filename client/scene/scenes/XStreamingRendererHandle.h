#pragma once

#include "engine/objects/Component.h"

/// On a renderer of a streamed scene: where its mesh and materials are found once they have come.
class XStreamingRendererHandle : public Component
{
    REGISTERED(XStreamingRendererHandle)

public:
    /// A place in a numbered group.
    class ReferenceInfo : public Counted
    {
        REGISTERED(ReferenceInfo)

    public:
        ReferenceInfo() = default;
        ReferenceInfo(std::int16_t group, std::int16_t index) : referenceGroupId(group), referenceIndex(index)
        {
        }
        static Ref<ReferenceInfo> Empty() { return New<ReferenceInfo>(-1, -1); }
        static bool IsNullOrEmpty(const ReferenceInfo* info)
        {
            return !info || info->referenceGroupId < 0 || info->referenceIndex < 0;
        }

        std::int16_t referenceGroupId = 0;
        std::int16_t referenceIndex = 0;
    };

    Ref<ReferenceInfo> meshId = New<ReferenceInfo>();
    std::vector<Ref<ReferenceInfo>> materialIds; ///< one for each of the renderer's materials
    float boundSize = -1;                        ///< stored for tools
};

/// Marks an object of a streamed scene below which the template of its name is to stand.
class XStreamingPrefabHandle : public Component
{
    REGISTERED(XStreamingPrefabHandle)
};

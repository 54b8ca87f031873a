#pragma once

#include "engine/objects/Component.h"

/// Component of a streamed scene's renderer, which names its mesh and materials.
class XStreamingRendererHandle : public Component
{
    REGISTERED(XStreamingRendererHandle)

public:
    /// Index in a group.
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
    std::vector<Ref<ReferenceInfo>> materialIds; ///< one for each material of the renderer
    float boundSize = -1;                        ///< stored for tools
};

/// Marks an object of a streamed scene that is the parent of the template with its name.
class XStreamingPrefabHandle : public Component
{
    REGISTERED(XStreamingPrefabHandle)
};

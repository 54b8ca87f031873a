#pragma once

#include "client/scene/scenes/XStreamingRendererHandle.h"
#include "engine/objects/Math.h"
#include "engine/objects/State.h"

/// On the root of a scene whose meshes and materials come after it: lists what waits for them, and starts that.
class XStreamingScene : public Component
{
    REGISTERED(XStreamingScene)

public:
    static inline State<bool> manual = false; ///< the scripts start it

    /// All active ones of the open scenes when there is no list.
    std::vector<Ref<XStreamingRendererHandle>> streamingRendererHandles;
    std::vector<Ref<XStreamingPrefabHandle>> streamingPrefabHandles;
    Vector3 referenceCenter{774.87f, 301.65f, 615}; ///< the scene appears from there outwards
    float fadeinAnimaRadius = 750;
    float fadeinAnimaDuration = 10; ///< seconds, as the next
    float fadeinAnimaDelay = 0;

protected:
    void Start() override;
};

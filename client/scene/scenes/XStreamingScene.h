#pragma once

#include "client/scene/scenes/XStreamingRendererHandle.h"
#include "engine/objects/Math.h"
#include "engine/objects/State.h"

/// Component of a streamed scene's root: lists the waiting renderers, and starts the load.
class XStreamingScene : public Component
{
    REGISTERED(XStreamingScene)

public:
    static inline State<bool> manual = false; ///< the scripts start the load

    /// Without a list, all active handles of the open scenes.
    std::vector<Ref<XStreamingRendererHandle>> streamingRendererHandles;
    std::vector<Ref<XStreamingPrefabHandle>> streamingPrefabHandles;
    Vector3 referenceCenter{774.87f, 301.65f, 615}; ///< the scene appears from there outwards
    float fadeinAnimaRadius = 750;
    float fadeinAnimaDuration = 10; ///< both in seconds
    float fadeinAnimaDelay = 0;

protected:
    void Start() override;
};

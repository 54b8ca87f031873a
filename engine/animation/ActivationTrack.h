#pragma once

#include "engine/animation/Playable.h"

/// Its object is active during the clips only.
class ActivationTrack : public Track
{
    REGISTERED(ActivationTrack)

public:
    PostPlayback postPlayback = PostPlayback::Revert;

    Ref<Playable> CreateMixer(Graph& graph, SceneObject* owner, int inputCount) override;
};

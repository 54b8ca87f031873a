#pragma once

#include "engine/animation/Playable.h"

/// Activates its object during its clips, and deactivates it outside them.
class ActivationTrack : public Track
{
    REGISTERED(ActivationTrack)

public:
    PostPlayback postPlayback = PostPlayback::Revert;

    Ref<Playable> CreateMixer(Graph& graph, SceneObject* owner, int inputCount) override;
};

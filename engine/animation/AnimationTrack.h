#pragma once

#include "engine/animation/AnimatedValues.h"
#include "engine/animation/Playable.h"

/// Animation clip of a track, which poses the track's object. A change shows from the next evaluation.
class AnimationClipAsset : public ClipAsset
{
    REGISTERED(AnimationClipAsset)

public:
    Ref<AnimationClip> clip;

    int capabilities() const override { return ClipCapabilities::All; }
    Ref<Playable> CreatePlayable(Graph& graph, SceneObject* owner) override;
};

/// Animates the object that it is bound to, over the pose of its controller.
class AnimationTrack : public Track
{
    REGISTERED(AnimationTrack)

public:
    Ref<Playable> CreateMixer(Graph& graph, SceneObject* owner, int inputCount) override;

    /// Runs after the controllers, which would overwrite the pose.
    static void RunFrame();
};

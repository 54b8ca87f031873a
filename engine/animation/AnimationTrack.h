#pragma once

#include "engine/animation/AnimatedValues.h"
#include "engine/animation/Playable.h"

/// A clip that poses the track's object. Another one shows from the next evaluation.
class AnimationClipAsset : public ClipAsset
{
    REGISTERED(AnimationClipAsset)

public:
    Ref<AnimationClip> clip;

    int capabilities() const override { return ClipCapabilities::All; }
    Ref<Playable> CreatePlayable(Graph& graph, SceneObject* owner) override;
};

/// Poses the object that it is bound to, over what its controller does.
class AnimationTrack : public Track
{
    REGISTERED(AnimationTrack)

public:
    Ref<Playable> CreateMixer(Graph& graph, SceneObject* owner, int inputCount) override;

    /// After the controllers, which would undo the pose.
    static void RunFrame();
};

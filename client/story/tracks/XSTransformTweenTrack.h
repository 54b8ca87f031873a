#pragma once

#include "engine/animation/Playable.h"
#include "engine/objects/Curve.h"
#include "engine/objects/Math.h"
#include "engine/objects/Transform.h"

/// Movement of the track's object during a clip.
class XSTransformTweenBehaviour : public ClipBehaviour
{
    REGISTERED(XSTransformTweenBehaviour)

public:
    enum class TweenType : std::int32_t
    {
        Linear = 0,
        Deceleration = 1,
        Harmonic = 2,
        Custom = 3
    };

    bool tweenPosition = true;
    bool tweenRotation = true;
    TweenType tweenType = TweenType::Linear;
    float customStartingSpeed = 0, customEndingSpeed = 0; ///< of the custom curve

    // Resolved when the clip is built.
    Ref<Transform> startLocation; ///< null begins at the object's position
    Ref<Transform> endLocation;
    Vector3 startingPosition{0};
    Quaternion startingRotation = c_identity;
    bool hasBegun = false;

    void OnGraphStart(Playable& self) override;
    /// Progress from the start to the end, 0 to 1.
    float Progress(const Playable& self) const;

private:
    double inverseDuration = 0;
    Curve currentCurve;
};

class XSTransformTweenClip : public ClipAsset
{
    REGISTERED(XSTransformTweenClip)

public:
    Ref<XSTransformTweenBehaviour> behaviour = New<XSTransformTweenBehaviour>(); ///< each playing copies it
    ExposedReference startLocation;
    ExposedReference endLocation;

    int capabilities() const override { return ClipCapabilities::Blending; }
    Ref<Playable> CreatePlayable(Graph& graph, SceneObject* owner) override;
};

/// Moves and turns its object to the places of others, and leaves it there.
class XSTransformTweenTrack : public Track
{
    REGISTERED(XSTransformTweenTrack)

public:
    Ref<Playable> CreateMixer(Graph& graph, SceneObject* owner, int inputCount) override;
};

ENUMERATION(XSTransformTweenBehaviour::TweenType)

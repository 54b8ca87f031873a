#pragma once

#include "client/avatar/parts/LookAtChain.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"

/// Turns a character's neck and head towards somebody who stands near and in front, after animation posed it.
class XAvatarHeadLook : public Component
{
    REGISTERED(XAvatarHeadLook)

public:
    /// Bones that bend together.
    class BendingSegment : public Counted, public LookAtChain
    {
        REGISTERED(BendingSegment)

    public:
        float maxVerticalAngle = 80;
        std::vector<Quaternion> lastRotations; ///< as it bent them
    };
    /// A joint that keeps its direction while the bones above it bend.
    class NonAffectedJoints : public Counted, public HeldJoint
    {
        REGISTERED(NonAffectedJoints)
    };

    /// Farther away for two seconds, nobody is looked at.
    static inline State<float> HeadLookMaxDistance{7.0f};

    Ref<Transform> rootNode; ///< its own transform, unless set
    std::vector<Ref<BendingSegment>> segments;
    std::vector<Ref<NonAffectedJoints>> nonAffectedJoints;
    // At rest, in the space of the root.
    Vector3 headLookVector = c_forward;
    Vector3 headUpVector = c_up;
    Vector3 defaultPos{0, 1.5f, 0.8f}; ///< for tools
    Vector3 target{0};
    Vector3 offset{0}; ///< in the space of the one looked at
    float angleRange = -90;
    float distanceRange = 10;
    Ref<Transform> lookTarget;
    float effect = 1;
    bool overrideAnimation = false; ///< bends the pose at rest, not that of the animation

    float leaveDistanceTangeTime = 0; ///< since when the one looked at is too far away; 0 while near
    float recoverTimer = 0;           ///< from the bend back to rest, up to 1
    float startRotateTimer = 0;       ///< into the bend, up to 1

protected:
    void Start() override;
    void LateUpdate() override;

private:
    bool IsAway();
    bool IsInFront() const;
    void Bend(float seconds);
    void Recover(float seconds);
};

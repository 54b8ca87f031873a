#pragma once

#include "client/avatar/parts/LookAtChain.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"

/// Turns a character's neck and head towards a target that is near and in front, after animation has posed the
/// character.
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
        std::vector<Quaternion> lastRotations; ///< rotations after the last bend
    };
    /// A joint that keeps its direction while the bones above it bend.
    class NonAffectedJoints : public Counted, public HeldJoint
    {
        REGISTERED(NonAffectedJoints)
    };

    /// Largest distance to the target. Beyond it, the head stops following after two seconds.
    static inline State<float> HeadLookMaxDistance{7.0f};

    Ref<Transform> rootNode; ///< the component's own transform by default
    std::vector<Ref<BendingSegment>> segments;
    std::vector<Ref<NonAffectedJoints>> nonAffectedJoints;
    // Rest directions, in the space of the root
    Vector3 headLookVector = c_forward;
    Vector3 headUpVector = c_up;
    Vector3 defaultPos{0, 1.5f, 0.8f}; ///< used by tools
    Vector3 target{0};
    Vector3 offset{0}; ///< in the space of the target
    float angleRange = -90;
    float distanceRange = 10;
    Ref<Transform> lookTarget;
    float effect = 1;
    bool overrideAnimation = false; ///< bends the rest pose, not that of the animation

    float leaveDistanceTangeTime = 0; ///< time at which the target went too far away; 0 while near
    float recoverTimer = 0;           ///< progress from the bend back to the rest pose, up to 1
    float startRotateTimer = 0;       ///< progress into the bend, up to 1

protected:
    void Start() override;
    void LateUpdate() override;

private:
    bool IsAway();
    bool IsInFront() const;
    void Bend(float seconds);
    void Recover(float seconds);
};

#pragma once

#include "client/avatar/parts/LookAtChain.h"
#include "engine/objects/Component.h"

/// Turns the neck and head of a story's character towards a point, after animation has posed it.
class HeadLookController : public Component
{
    REGISTERED(HeadLookController)

public:
    /// Bones that bend together.
    class BendingSegment : public Counted, public LookAtChain
    {
        REGISTERED(BendingSegment)

    public:
        /// World rotations of the bones, a moment behind their targets.
        std::vector<Quaternion> turned;
    };
    /// A joint that keeps its direction while the bones above it bend.
    class NonAffectedJoints : public Counted, public HeldJoint
    {
        REGISTERED(NonAffectedJoints)
    };

    Ref<Transform> rootNode; ///< its own transform, unless set
    std::vector<Ref<BendingSegment>> segments;
    std::vector<Ref<NonAffectedJoints>> nonAffectedJoints;
    // Rest directions, in the space of the root.
    Vector3 headLookVector = c_forward;
    Vector3 headUpVector = c_up;
    Vector3 target{0};                 ///< updated in each frame
    Vector3 defaultPos{0, 1.5f, 0.8f}; ///< where it looks otherwise, in the space of the root
    float angleRange = -90;            ///< largest angle between the two facing directions
    float distanceRange = 10;
    Ref<Transform> lookTarget;
    float effect = 1;
    bool overrideAnimation = false; ///< bends the pose at rest, not that of the animation
    float rotationSpeed = 0.1f;     ///< seconds in which a bone follows

    /// Takes the present pose as the one at rest.
    void SetUpSegments();
    void SetDefaultPos(float x, float y, float z) { defaultPos = {x, y, z}; }
    void SetCanLock(bool isCan);
    static float AngleAroundAxis(Vector3 dirA, Vector3 dirB, Vector3 axis);

protected:
    void OnEnable() override { SetUpSegments(); }
    void LateUpdate() override;

private:
    Vector3 FindTarget() const;
    void Bend(BendingSegment& segment, float seconds) const;

    std::vector<Vector3> m_before; ///< where the joints that keep their direction pointed
};

#pragma once

#include "engine/objects/Transform.h"

// How a neck and its head turn towards a point, on top of what animation makes of them. The components that do so keep
// chains and joints as records of their own, which derive from these.

/// Bones that bend together, from the first down to the last, which looks at the point.
struct LookAtChain
{
    Ref<Transform> firstTransform;
    Ref<Transform> lastTransform;
    // Degrees.
    float thresholdAngleDifference = 0; ///< that the chain leaves to the rest of the body
    float bendingMultiplier = 0.6f;
    float maxAngleDifference = 30; ///< that may remain between the look and the point
    float maxBendingAngle = 80;
    float responsiveness = 5; ///< share of the way in a second

    // How it is bent now.
    float angleH = 0;
    float angleV = 0;
    Vector3 dirUp{0};
    // Where it looks at rest, in the space of the first bone's parent.
    Vector3 referenceLookDir{0};
    Vector3 referenceUpDir{0};
    std::int32_t chainLength = 0;
    std::vector<Quaternion> origRotations; ///< at rest, the first bone's first

    /// Takes the present pose as the one at rest. The vectors are in the space of the character's root.
    void SetUp(const Transform& root, Vector3 look, Vector3 up);
    /// Goes on towards the point, and gives what each bone turns by in the world. `effect` is the share of the whole
    /// bend, `maxVertical` limits the nod.
    Quaternion Bend(Vector3 target, float maxVertical, float effect, float seconds);
    /// Puts the local rotations at rest back.
    void Straighten() const;

    /// Calls for each bone from the last upwards, with its place in the lists of rotations.
    template <class F>
    void ForEachBone(F&& visit) const
    {
        Transform* bone = lastTransform;
        for (std::int32_t i = chainLength - 1; bone && i >= 0; --i, bone = bone->parent())
            visit(*bone, static_cast<std::size_t>(i));
    }
};

/// A joint that keeps its direction while the chain above it bends, as shoulders do.
struct HeldJoint
{
    Ref<Transform> joint;
    float effect = 0; ///< 1 lets it follow the chain

    /// Towards its first child; zero without one.
    Vector3 Direction() const;
    /// Turns it back to the direction that it had before the bend.
    void TurnBack(Vector3 before) const;
};

/*
 * Works out how far a chain of bones turns towards a point and spreads that turn over them. SetUp
 * must come first, since it stores the rest pose that everything is measured from; each Bend then
 * moves the smoothed angles on and returns one world rotation for every bone. HeldJoint takes some
 * of that turn back, given its direction from before the bend.
 */
#include "client/avatar/parts/LookAtChain.h"

static float SignOf(float value)
{
    return value < 0 ? -1.0f : 1.0f;
}

/// Without what points along the normal.
static Vector3 Flat(Vector3 direction, Vector3 normal)
{
    return direction - glm::dot(direction, normal) * normal;
}

/// Makes the second direction stand upright on the first.
static void StandUpright(Vector3& look, Vector3& up)
{
    look = Normalized(look);
    up = Normalized(Flat(up, look));
}

/// What the chain takes over of an angle towards the point.
static float Share(const LookAtChain& chain, float angle, float limit)
{
    const float size = std::abs(angle);
    const float bent =
        std::abs(chain.bendingMultiplier) * std::max(0.0f, size - chain.thresholdAngleDifference);
    // With the default settings 50 degrees give max(30, 20) = 30, and 90 give max(54, 60) = 60, so
    // that 30 remain. The limit is applied last and may leave more.
    const float wanted = std::max(bent, size - chain.maxAngleDifference);
    return std::clamp(wanted * SignOf(angle) * SignOf(chain.bendingMultiplier), -limit, limit);
}

static Quaternion ParentRotation(const Transform* bone)
{
    return bone && bone->parent() ? bone->parent()->rotation() : c_identity;
}

void LookAtChain::SetUp(const Transform& root, Vector3 look, Vector3 up)
{
    const Quaternion toParent = glm::inverse(ParentRotation(firstTransform)) * root.rotation();
    referenceLookDir = toParent * Normalized(look);
    referenceUpDir = toParent * Normalized(up);
    dirUp = referenceUpDir;
    angleH = angleV = 0;
    chainLength = lastTransform ? 1 : 0;
    // A neck with the head directly below it gives 2: the last bone counts as 1, and each step up
    // to the first adds one.
    for (const Transform* bone = lastTransform;
         bone && bone != firstTransform && bone != &root && bone->parent(); bone = bone->parent())
        ++chainLength;
    origRotations.assign(static_cast<std::size_t>(chainLength), c_identity);
    ForEachBone([&](Transform& bone, std::size_t i) { origRotations[i] = bone.localRotation(); });
}

Quaternion LookAtChain::Bend(Vector3 target, float maxVertical, float effect, float seconds)
{
    // Also keeps the division by the chain length from meeting zero. The angles stay as they were.
    if (!firstTransform || !lastTransform || chainLength <= 0 || !IsFinite(target))
        return c_identity;
    const Quaternion parent = ParentRotation(firstTransform);
    const Vector3 goal = glm::inverse(parent) * Normalized(target - lastTransform->position());
    const Vector3 level = Flat(goal, referenceUpDir);
    const float h = SignedAngle(Flat(referenceLookDir, referenceUpDir), level, referenceUpDir);
    const float v = SignedAngle(level, goal, glm::cross(referenceUpDir, goal));

    // At a responsiveness of 5, 0.1 seconds go half of the remaining way, and 0.2 or more go all
    // of it without overshooting.
    const float part = Clamp01(seconds * responsiveness);
    angleH += (Share(*this, h, std::abs(maxBendingAngle)) - angleH) * part;
    angleV += (Share(*this, v, std::abs(maxVertical)) - angleV) * part;

    const Vector3 side = glm::cross(referenceUpDir, referenceLookDir);
    // The nod is applied first, about the side axis at rest, and then the turn about the up
    // direction.
    Vector3 look = AngleAxis(angleH, referenceUpDir) * AngleAxis(angleV, side) * referenceLookDir;
    Vector3 up = referenceUpDir;
    StandUpright(look, up);
    dirUp = Slerp(dirUp, up, Clamp01(seconds * 5));
    // The smoothed up direction lags behind the look, so it has to be made upright on it again.
    StandUpright(look, dirUp);

    const Quaternion bent = parent * LookRotation(look, dirUp);
    const Quaternion atRest = parent * LookRotation(referenceLookDir, referenceUpDir);
    // Bones inherit the turns of those above them, so each gets an equal share: with two bones and
    // an effect of 1, each takes half and the last ends up with the whole.
    return Slerp(c_identity, bent * glm::inverse(atRest), effect / static_cast<float>(chainLength));
}

void LookAtChain::Straighten() const
{
    ForEachBone([&](Transform& bone, std::size_t i) { bone.setLocalRotation(origRotations[i]); });
}

Vector3 HeldJoint::Direction() const
{
    return joint && joint->childCount() > 0 ? joint->GetChild(0)->position() - joint->position() : Vector3(0);
}

void HeldJoint::TurnBack(Vector3 before) const
{
    if (!joint)
        return;
    const Vector3 now = Direction();
    // An effect of 0 aims at the old direction; 1 aims at the present one, which leaves the joint
    // as the chain has turned it.
    joint->setRotation(FromToRotation(now, Slerp(before, now, effect)) * joint->rotation());
}

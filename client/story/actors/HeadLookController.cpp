/*
 * Bends chains of bones towards a point in each late frame and smooths the motion over time.
 * `LateUpdate` picks the point, notes where the held joints are pointing, bends each segment and
 * then turns those joints back. `SetUpSegments` must have recorded the pose at rest before that,
 * which enabling the component does. The smoothed rotations are kept in the segments from frame to
 * frame.
 */
#include "client/story/actors/HeadLookController.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/tweening/Ease.h"

REGISTER(HeadLookController::BendingSegment, Counted)
{
    using B = BendingSegment;
    c.Field<&B::firstTransform>("firstTransform");
    c.Field<&B::lastTransform>("lastTransform");
    c.Field<&B::thresholdAngleDifference>("thresholdAngleDifference");
    c.Field<&B::bendingMultiplier>("bendingMultiplier");
    c.Field<&B::maxAngleDifference>("maxAngleDifference");
    c.Field<&B::maxBendingAngle>("maxBendingAngle");
    c.Field<&B::responsiveness>("responsiveness");
}

REGISTER(HeadLookController::NonAffectedJoints, Counted)
{
    c.Field<&NonAffectedJoints::joint>("joint");
    c.Field<&NonAffectedJoints::effect>("effect");
}

REGISTER(HeadLookController, Component)
{
    using H = HeadLookController;
    c.Field<&H::rootNode>("rootNode");
    c.Field<&H::segments>("segments");
    c.Field<&H::nonAffectedJoints>("nonAffectedJoints");
    c.Field<&H::headLookVector>("headLookVector");
    c.Field<&H::headUpVector>("headUpVector");
    c.Field<&H::target>("target");
    c.Field<&H::defaultPos>("defaultPos");
    c.Field<&H::angleRange>("angleRange");
    c.Field<&H::distanceRange>("distanceRange");
    c.Field<&H::lookTarget>("lookTarget");
    c.Field<&H::effect>("effect");
    c.Field<&H::overrideAnimation>("overrideAnimation");
    c.Field<&H::rotationSpeed>("rotationSpeed");
    c.Operation<&H::SetUpSegments>("SetUpSegments");
    c.Operation<&H::SetDefaultPos>("SetDefaultPos");
    c.Operation<&H::SetCanLock>("SetCanLock");
    c.Operation<&H::AngleAroundAxis>("AngleAroundAxis");
}

float HeadLookController::AngleAroundAxis(Vector3 dirA, Vector3 dirB, Vector3 axis)
{
    // The projection below needs a unit axis. With axis (0, 2, 0), the directions (0, 3, 1) and
    // (1, 5, 0) flatten to (0, 0, 1) and (1, 0, 0), which are 90 degrees apart; their heights do
    // not count.
    const Vector3 normal = Normalized(axis);
    const auto flat = [normal](Vector3 direction)
    { return direction - glm::dot(direction, normal) * normal; };
    return SignedAngle(flat(dirA), flat(dirB), normal);
}

void HeadLookController::SetUpSegments()
{
    if (!rootNode)
        rootNode = transform();
    for (const Ref<BendingSegment>& segment : segments)
    {
        if (!segment)
            continue;
        segment->SetUp(*rootNode, headLookVector, headUpVector);
        // Starts the smoothing from the present pose, so the first bend does not swing in from
        // some other rotation.
        segment->turned.resize(segment->origRotations.size());
        segment->ForEachBone([&](const Transform& bone, std::size_t i)
                             { segment->turned[i] = bone.rotation(); });
    }
}

void HeadLookController::SetCanLock(bool isCan)
{
    overrideAnimation = isCan;
    effect = isCan ? 1 : 0;
}

Vector3 HeadLookController::FindTarget() const
{
    // The angle is between the two facing directions, not towards the target. With ranges of 60
    // and 10, a target facing 45 degrees away is followed at a distance of 8, but at 12 the
    // default point is used.
    if (lookTarget && Angle(lookTarget->forward(), rootNode->forward()) <= angleRange &&
        glm::distance(rootNode->position(), lookTarget->position()) <= distanceRange)
        return lookTarget->position();
    return rootNode->TransformPoint(defaultPos);
}

void HeadLookController::LateUpdate()
{
    const float seconds = static_cast<float>(Clock::deltaTime());
    if (seconds == 0 || !rootNode)
        return;
    target = FindTarget();
    m_before.clear();
    // Must happen before any segment bends. An empty entry still adds a value, so the indices
    // match in the loop that turns the joints back.
    for (const Ref<NonAffectedJoints>& joint : nonAffectedJoints)
        m_before.push_back(joint ? joint->Direction() : c_zero);
    for (const Ref<BendingSegment>& segment : segments)
        if (segment)
            Bend(*segment, seconds);
    for (std::size_t i = 0; i < nonAffectedJoints.size(); ++i)
        if (nonAffectedJoints[i])
            nonAffectedJoints[i]->TurnBack(m_before[i]);
}

void HeadLookController::Bend(BendingSegment& segment, float seconds) const
{
    // Comes before the step is computed, so that the bend starts from the pose at rest.
    if (overrideAnimation)
        segment.Straighten();
    const Quaternion step = segment.Bend(target, segment.maxBendingAngle, effect, seconds);
    // The share of the remaining way covered in this frame. With 0.05 of 0.1 seconds the easing
    // gives about 0.87, and from 0.1 seconds on it is 1. A speed of 0 or less follows at once and
    // avoids the division.
    const float way =
        rotationSpeed > 0 ? static_cast<float>(Eased(Ease::OutCirc, Clamp01(seconds / rotationSpeed))) : 1;
    segment.turned.resize(segment.origRotations.size(), c_identity);
    segment.ForEachBone(
        [&](Transform& bone, std::size_t i)
        {
            // Blends from the stored rotation, because animation may have posed the bone anew
            // since the last frame.
            segment.turned[i] = Slerp(segment.turned[i], step * bone.rotation(), way);
            bone.setRotation(segment.turned[i]);
        });
}

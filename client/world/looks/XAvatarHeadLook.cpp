#include "client/world/looks/XAvatarHeadLook.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/objects/Transform.h"

REGISTER(XAvatarHeadLook::BendingSegment, Counted)
{
    using B = BendingSegment;
    c.Field<&B::firstTransform>("firstTransform");
    c.Field<&B::lastTransform>("lastTransform");
    c.Field<&B::thresholdAngleDifference>("thresholdAngleDifference");
    c.Field<&B::bendingMultiplier>("bendingMultiplier");
    c.Field<&B::maxAngleDifference>("maxAngleDifference");
    c.Field<&B::maxBendingAngle>("maxBendingAngle");
    c.Field<&B::maxVerticalAngle>("maxVerticalAngle");
    c.Field<&B::responsiveness>("responsiveness");
}

REGISTER(XAvatarHeadLook::NonAffectedJoints, Counted)
{
    c.Field<&NonAffectedJoints::joint>("joint");
    c.Field<&NonAffectedJoints::effect>("effect");
}

REGISTER(XAvatarHeadLook, Component)
{
    using H = XAvatarHeadLook;
    c.Static<&H::HeadLookMaxDistance>("HeadLookMaxDistance");
    c.Field<&H::rootNode>("rootNode");
    c.Field<&H::segments>("segments");
    c.Field<&H::nonAffectedJoints>("nonAffectedJoints");
    c.Field<&H::headLookVector>("headLookVector");
    c.Field<&H::headUpVector>("headUpVector");
    c.Field<&H::defaultPos>("defaultPos");
    c.Field<&H::target>("target");
    c.Field<&H::offset>("offset");
    c.Field<&H::angleRange>("angleRange");
    c.Field<&H::distanceRange>("distanceRange");
    c.Field<&H::lookTarget>("lookTarget");
    c.Field<&H::effect>("effect");
    c.Field<&H::overrideAnimation>("overrideAnimation");
    c.Field<&H::leaveDistanceTangeTime>("leaveDistanceTangeTime", Marks::ReadWrite);
    c.Field<&H::recoverTimer>("recoverTimer", Marks::ReadWrite);
    c.Field<&H::startRotateTimer>("startRotateTimer", Marks::ReadWrite);
}

void XAvatarHeadLook::Start()
{
    if (!rootNode)
        rootNode = transform();
    leaveDistanceTangeTime = 1;
    for (const Ref<BendingSegment>& segment : segments)
    {
        if (!segment)
            continue;
        segment->SetUp(*rootNode, headLookVector, headUpVector);
        segment->lastRotations = segment->origRotations;
    }
}

void XAvatarHeadLook::LateUpdate()
{
    const float seconds = static_cast<float>(Clock::deltaTime());
    if (seconds == 0 || !lookTarget || !rootNode || IsAway())
        return;
    target = lookTarget->TransformPoint(offset);
    if (IsInFront())
        Bend(seconds);
    else
        Recover(seconds);
}

bool XAvatarHeadLook::IsAway()
{
    constexpr float c_patience = 2;
    const float now = static_cast<float>(Clock::gameTime());
    if (glm::distance(rootNode->position(), lookTarget->position()) <= HeadLookMaxDistance)
        leaveDistanceTangeTime = 0;
    else if (leaveDistanceTangeTime == 0)
        leaveDistanceTangeTime = now;
    else
        return now - leaveDistanceTangeTime > c_patience;
    return false;
}

bool XAvatarHeadLook::IsInFront() const
{
    const Vector3 way = target - rootNode->position();
    return glm::dot(Normalized(way), rootNode->forward()) * 90 >= angleRange &&
           glm::length(way) <= distanceRange;
}

void XAvatarHeadLook::Bend(float seconds)
{
    recoverTimer = 0;
    std::vector<Vector3> before;
    for (const Ref<NonAffectedJoints>& joint : nonAffectedJoints)
        before.push_back(joint ? joint->Direction() : c_zero);
    for (const Ref<BendingSegment>& segment : segments)
    {
        if (!segment)
            continue;
        if (overrideAnimation)
            segment->Straighten();
        const Quaternion step = segment->Bend(target, segment->maxVerticalAngle, effect, seconds);
        startRotateTimer = Clamp01(startRotateTimer + seconds);
        segment->ForEachBone(
            [&](Transform& bone, std::size_t i)
            {
                bone.setRotation(Slerp(bone.rotation(), step * bone.rotation(), startRotateTimer));
                segment->lastRotations[i] = bone.localRotation();
            });
    }
    for (std::size_t i = 0; i < nonAffectedJoints.size(); ++i)
        if (nonAffectedJoints[i])
            nonAffectedJoints[i]->TurnBack(before[i]);
}

void XAvatarHeadLook::Recover(float seconds)
{
    startRotateTimer = 0;
    recoverTimer = Clamp01(recoverTimer + seconds);
    for (const Ref<BendingSegment>& segment : segments)
        if (segment)
            segment->ForEachBone(
                [&](Transform& bone, std::size_t i) {
                    bone.setLocalRotation(
                        Slerp(segment->lastRotations[i], segment->origRotations[i], recoverTimer));
                });
}

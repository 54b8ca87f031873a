/*
 * Moves its object smoothly after a bone of an entity, or circles it around that point.
 * SetFollowTarget looks up the entity and its bone once and sets the start; LateUpdate then goes
 * on from `pos` and `velocity` in each frame. Clear ends this by dropping the target.
 */
#include "client/world/looks/EntityFollow.h"

#include "client/avatar/parts/XAvatarPart.h"
#include "client/world/entities/GMEntityManager.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

REGISTER(EntityFollow, Component)
{
    using F = EntityFollow;
    c.Field<&F::isRota>("isRota");
    c.Field<&F::normalY>("normalY");
    c.Field<&F::mountPosY>("mountPosY");
    c.Field<&F::pos>("pos");
    c.Field<&F::velocity>("velocity");
    c.Field<&F::target>("target");
    c.Field<&F::targetBone>("targetBone");
    c.Field<&F::m_Entity>("m_Entity");
    c.Field<&F::normal_quat>("normal_quat");
    c.Field<&F::speed_quat>("speed_quat");
    c.Operation<&F::SetFollowTarget>("SetFollowTarget");
    c.Operation<&F::Clear>("Clear");
}

void EntityFollow::SetFollowTarget(std::int32_t guid, const std::string& boneName)
{
    m_Entity = GMEntityManager::GetEntity(guid);
    const XAvatarPart* body = m_Entity ? m_Entity->Utility_GetPartByType(0, true) : nullptr;
    if (!body || !body->transform())
        return;
    target = body->transform();
    targetBone = body->GetBone(boneName);
    pos = (targetBone ? targetBone : target)->position();
    // The object itself starts exactly at the bone; only `pos` is shifted afterwards.
    transform()->setPosition(pos);
    pos += Vector3(0, -2, 1); // start of the smooth approach
    normal_quat = AngleAxis(1.5f, c_up);
    speed_quat = AngleAxis(3.8f, c_up);
}

void EntityFollow::Clear()
{
    target = nullptr;
    pos = c_zero;
}

void EntityFollow::LateUpdate()
{
    constexpr float c_smoothTime = 0.25f, c_distance = 2, c_near = 1, c_lost = 1000;
    // Without the bone the object stays where SetFollowTarget put it.
    if (!m_Entity || m_Entity->entityId() < 0 || !target || !targetBone)
        return;
    const Transform* mounted = m_Entity->Utility_GetBoneByPart(XAvatar::mountType, "fabao", true);
    const Vector3 to =
        mounted ? mounted->position() + Vector3(mountPosY) : targetBone->position() + Vector3(normalY);
    if (glm::distance(pos, to) > c_lost) // the body was hidden, far away from here
        pos = to, velocity = c_zero;
    pos = SmoothDamp(pos, to, velocity, c_smoothTime, static_cast<float>(Clock::deltaTime()));
    if (isRota)
    {
        const Quaternion turn = glm::distance(pos, to) < c_near ? normal_quat : speed_quat;
        // Puts the point back to distance 2 after smoothing has drawn it closer. The turn is made
        // once per frame, whatever the frame's length. From the start offset (0, -2, 1) the first
        // place is about 1.79 below the point and 0.89 beside it.
        pos = to + turn * (Normalized(pos - to) * c_distance);
    }
    if (IsPlace(pos))
        transform()->setPosition(pos);
}

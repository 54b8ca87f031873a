#include "client/world/looks/EntityFollow.h"

#include "client/avatar/parts/XAvatarPart.h"
#include "client/world/entities/GMEntityManager.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

REGISTER(EntityFollow, Component)
{
    c.Field<&EntityFollow::isRota>("isRota");
    c.Field<&EntityFollow::normalY>("normalY");
    c.Field<&EntityFollow::mountPosY>("mountPosY");
    c.Operation<&EntityFollow::SetFollowTarget>("SetFollowTarget");
    c.Operation<&EntityFollow::Clear>("Clear");
}

void EntityFollow::SetFollowTarget(std::int32_t guid, const std::string& boneName)
{
    m_Entity = GMEntityManager::GetEntity(guid);
    m_entityId = guid;
    const XAvatarPart* body = m_Entity ? m_Entity->Utility_GetPartByType(0, true) : nullptr;
    if (!body || !body->transform())
        return;
    target = body->transform();
    targetBone = body->GetBone(boneName);
    pos = (targetBone ? targetBone : target)->position();
    transform()->setPosition(pos);
    pos += Vector3(0, -2, 1); // from where it eases in
}

void EntityFollow::Clear()
{
    target = nullptr;
    pos = c_zero;
}

void EntityFollow::LateUpdate()
{
    constexpr float c_smoothTime = 0.25f, c_distance = 2, c_near = 1, c_nearTurn = 1.5f, c_farTurn = 3.8f;
    if (!m_Entity || m_Entity->entityId() != m_entityId || !target || !targetBone)
        return;
    const Transform* mounted = m_Entity->Utility_GetBoneByPart(XAvatar::mountType, "fabao", true);
    const Vector3 to =
        mounted ? mounted->position() + Vector3(mountPosY) : targetBone->position() + Vector3(normalY);
    pos = SmoothDamp(pos, to, velocity, c_smoothTime, static_cast<float>(Clock::deltaTime()));
    if (isRota)
    {
        const float turn = glm::distance(pos, to) < c_near ? c_nearTurn : c_farTurn;
        pos = to + AngleAxis(turn, c_up) * (Normalized(pos - to) * c_distance);
    }
    if (IsPlace(pos))
        transform()->setPosition(pos);
}

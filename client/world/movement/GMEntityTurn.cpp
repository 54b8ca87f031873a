// How the body turns to where it goes, and leans with the ground.

#include "client/world/entities/GMEntity.h"
#include "client/world/entities/GMEntityManager.h"
#include "client/world/queries/Ground.h"

using namespace RirUdero;

Quaternion GMEntity::YawOnly() const
{
    return FromEuler(0, m_gameObject ? transform()->localEulerAngles().y : 0, 0);
}

/// On a slope it does not roll.
Quaternion GMEntity::Move_TargetQuaternion() const
{
    if (!m_Move_UseGroundNormal)
        return sm_Move_TargetQuaternion;
    const Vector3 angles = ToEuler(sm_Move_TargetQuaternion);
    return FromEuler(angles.x, angles.y, 0);
}

void GMEntity::FaceAlong(Vector3 direction)
{
    m_Move_TargetDiraction = Normalized(Vector3(direction.x, 0, direction.z));
    if (!IsNone(m_Move_TargetDiraction))
        sm_Move_TargetQuaternion = LookRotation(m_Move_TargetDiraction);
}

void GMEntity::Move_TurnTo(Vector3 direction)
{
    if (IsNone(direction) || !IsPlace(direction))
        return;
    m_Move_TargetDiraction = direction;
    sm_Move_TargetQuaternion = LookRotation(direction);
}

void GMEntity::Move_UpdateRotation(float deltaTime)
{
    constexpr float c_reached = 0.1f; // degrees
    if (!m_gameObject)
        return;
    Transform& body = *transform();
    const float away = std::abs(DeltaAngle(ToEuler(Move_TargetQuaternion()).y, body.localEulerAngles().y));
    if (IsNone(m_Move_TargetDiraction))
    {
        const bool isIdentity = std::abs(glm::dot(Move_TargetQuaternion(), c_identity)) > 0.999999f;
        if (!moveMoveingUD && !isIdentity)
            body.setLocalRotation(Move_TargetQuaternion());
        return;
    }
    const bool isReached = away < c_reached;
    if (isReached)
        m_Move_TargetDiraction = c_zero;
    if (m_Move_UseGroundNormal)
        Move_RotationGroundNormal();
    const float share = isReached ? 1 : Clamp01(rotactionSpeed * deltaTime);
    const Quaternion from = body.localRotation(), target = Move_TargetQuaternion();
    const Quaternion to = glm::dot(from, target) < 0 ? -target : target; // the short way round
    body.setLocalRotation(glm::normalize(from * (1 - share) + to * share));
}

void GMEntity::Move_StopRotaction()
{
    m_Move_TargetDiraction = c_zero;
    sm_Move_TargetQuaternion = useAxisYMove ? YawOnly() : c_identity;
}

/// From the floor ahead and behind; the one that is known where the two differ too much.
Vector3 GMEntity::Move_GetGroundNormal()
{
    const float reach = GMEntityManager::GroundNormalUnit();
    const Vector3 forward = sm_Move_TargetQuaternion * c_forward, right = sm_Move_TargetQuaternion * c_right;
    const auto ahead = Ground::Below(worldPosition() + forward * reach),
               behind = Ground::Below(worldPosition() - forward * reach);
    if (!ahead || !behind)
        return m_Move_GroundNormal;
    const float difference = ahead->point.y - behind->point.y;
    const Vector2 range = GMEntityManager::GroundNormalAngle();
    m_Move_GroundNormal_LastOffsetY = 0;
    if (difference > range.x && difference < range.y)
    {
        m_Move_GroundNormal_LastOffsetY = difference;
        m_Move_GroundNormal = glm::cross(Normalized(ahead->point - behind->point), right);
    }
    return m_Move_GroundNormal;
}

void GMEntity::Move_RotationGroundNormal()
{
    const Vector3 normal = Move_GetGroundNormal();
    const Vector3 along = glm::cross(normal, glm::cross(sm_Move_TargetQuaternion * c_forward, normal));
    if (!IsNone(along))
        sm_Move_TargetQuaternion = LookRotation(along, normal);
}

void GMEntity::setUseGroundNormal(bool use)
{
    if (use == m_Move_UseGroundNormal || !m_gameObject)
        return;
    sm_Move_TargetQuaternion = transform()->localRotation();
    if (use)
    {
        if (IsNone(m_Move_GroundNormal))
            Move_GroundAt(localPosition(), Ground::floor());
        Move_RotationGroundNormal();
    }
    else
        sm_Move_TargetQuaternion = YawOnly();
    transform()->setLocalRotation(Move_TargetQuaternion());
    m_Move_UseGroundNormal = use;
}

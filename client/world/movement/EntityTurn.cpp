// Rotation of the body towards its direction, and with the slope of the ground.

#include "client/world/entities/GMEntity.h"
#include "client/world/entities/GMEntityManager.h"
#include "client/world/queries/Ground.h"
#include "engine/objects/RegisterPart.h"

using namespace RirUdero;

EXTEND(GMEntity)
{
    using T = EntityTurn;
    Through<&GMEntity::movement, &EntityMovement::turn> turn(c);
    turn.Field<&T::rotactionSpeed>("rotactionSpeed");
    turn.Field<&T::moveMoveingUD>("moveMoveingUD");
    turn.Property<&T::useGroundNormal, &T::setUseGroundNormal>("useGroundNormal");
    turn.Operation<&T::Move_StopRotaction>("Move_StopRotaction");
}

void EntityTurn::Release()
{
    m_now = {};
    moveMoveingUD = false;
}

Quaternion EntityTurn::level() const
{
    const Transform* body = m_entity.transform();
    return FromEuler(0, body ? body->localEulerAngles().y : 0, 0);
}

Quaternion EntityTurn::target() const
{
    if (!m_now.leans)
        return m_now.target;
    const Vector3 angles = ToEuler(m_now.target);
    return FromEuler(angles.x, angles.y, 0);
}

bool EntityTurn::isTurning() const
{
    return !IsNone(m_now.direction);
}

static bool IsIdentity(Quaternion rotation)
{
    return std::abs(glm::dot(rotation, c_identity)) > 0.999999f;
}

void EntityTurn::Begin()
{
    if (const Transform* body = m_entity.transform(); body && !isTurning() && !IsIdentity(m_now.target))
        m_now.target = body->localRotation();
}

void EntityTurn::Aim(Vector3 direction, Quaternion rotation)
{
    if (!IsPlace(direction))
        return;
    m_now.direction = direction;
    m_now.target = rotation;
}

void EntityTurn::AimAlong(Vector3 direction)
{
    m_now.direction = Normalized(Vector3(direction.x, 0, direction.z));
    if (!IsNone(m_now.direction))
        m_now.target = LookRotation(m_now.direction);
}

void EntityTurn::Settle(bool leans)
{
    if (leans)
        LeanWithGround();
    else
        m_now.target = level();
}

void EntityTurn::Update(float deltaTime)
{
    constexpr float c_reached = 0.1f; // degrees
    Transform* body = m_entity.transform();
    if (!body)
        return;
    if (!isTurning())
    {
        if (const Quaternion pose = target(); !moveMoveingUD && !IsIdentity(pose))
            body->setLocalRotation(pose);
        return;
    }
    const float away = std::abs(DeltaAngle(ToEuler(target()).y, body->localEulerAngles().y));
    const bool isReached = away < c_reached;
    if (isReached)
        m_now.direction = c_zero;
    if (m_now.leans)
        LeanWithGround();
    const float share = isReached ? 1 : Clamp01(rotactionSpeed * deltaTime);
    const Quaternion from = body->localRotation(), pose = target();
    const Quaternion to = glm::dot(from, pose) < 0 ? -pose : pose; // the shorter rotation
    body->setLocalRotation(glm::normalize(from * (1 - share) + to * share));
}

void EntityTurn::Move_StopRotaction()
{
    m_now.direction = c_zero;
    m_now.target = m_entity.movement.surroundings.useAxisYMove ? level() : c_identity;
}

// Ground

std::optional<float> EntityTurn::HeightAt(Vector3 point, int mask)
{
    const std::optional<RaycastHit> ground = Ground::Below(point, mask);
    m_now.normal = ground ? ground->normal : c_zero;
    return ground ? std::optional(ground->point.y) : std::nullopt;
}

bool EntityTurn::isTooSteep() const
{
    const Vector2 range = GMEntityManager::GroundNormalAngle();
    return m_now.leans && !(m_now.slope > range.x && m_now.slope < range.y);
}

/// Calculates the normal from the floor ahead and behind; keeps the last one where the heights differ too much.
Vector3 EntityTurn::GroundNormal()
{
    const float reach = GMEntityManager::GroundNormalUnit();
    const Vector3 forward = m_now.target * c_forward, right = m_now.target * c_right;
    const Vector3 at = m_entity.worldPosition();
    const auto ahead = Ground::Below(at + forward * reach), behind = Ground::Below(at - forward * reach);
    if (!ahead || !behind)
        return m_now.normal;
    const float difference = ahead->point.y - behind->point.y;
    const Vector2 range = GMEntityManager::GroundNormalAngle();
    m_now.slope = 0;
    if (difference > range.x && difference < range.y)
    {
        m_now.slope = difference;
        m_now.normal = glm::cross(Normalized(ahead->point - behind->point), right);
    }
    return m_now.normal;
}

void EntityTurn::LeanWithGround()
{
    const Vector3 normal = GroundNormal();
    const Vector3 along = glm::cross(normal, glm::cross(m_now.target * c_forward, normal));
    if (!IsNone(along))
        m_now.target = LookRotation(along, normal);
}

Quaternion EntityTurn::OnGround(Vector3 direction, Vector3 normal)
{
    m_now.target = LookRotation(direction);
    if (m_now.leans)
    {
        m_now.normal = normal;
        LeanWithGround();
    }
    return m_now.target;
}

void EntityTurn::setUseGroundNormal(bool use)
{
    Transform* body = m_entity.transform();
    if (use == m_now.leans || !body)
        return;
    m_now.target = body->localRotation();
    if (use && IsNone(m_now.normal))
        HeightAt(m_entity.localPosition(), Ground::floor());
    Settle(use);
    body->setLocalRotation(target());
    m_now.leans = use;
}

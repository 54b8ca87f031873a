// Rotation of the body towards its direction, and with the slope of the ground.

#include "client/world/entities/GMEntity.h"
#include "client/world/entities/GMEntityManager.h"
#include "client/world/queries/Ground.h"
#include "engine/objects/RegisterPart.h"

using namespace RirUdero;

// Turns the body step by step towards a target rotation and, if asked, tilts it with the slope of
// the ground. Aim sets the target, and Update moves the body a share of the way each frame until
// the yaw is reached. The state lies in m_now, where last holds the rotation the body is expected
// to have. A different one means that something else has turned the body, and Update then gives up
// its turn. Code that accepts such a rotation calls Wait to record it.
EXTEND(GMEntity)
{
    using T = EntityTurn;
    Through<&GMEntity::movement, &EntityMovement::turn> turn(c);
    turn.Property<&T::rotactionSpeed, &T::setRotactionSpeed>("rotactionSpeed");
    turn.Field<&T::moveMoveingUD>("moveMoveingUD");
    turn.Property<&T::useGroundNormal, &T::setUseGroundNormal>("useGroundNormal");
    turn.Operation<&T::Move_StopRotaction>("Move_StopRotaction");
}

void EntityTurn::Release()
{
    m_now = {};
    moveMoveingUD = false;
}

// Leaning can bring in a roll around the forward axis, which is removed here; without leaning, the
// rotation passes unchanged.
Quaternion EntityTurn::WithoutRoll(Quaternion rotation) const
{
    if (!m_now.leans)
        return rotation;
    const Vector3 angles = ToEuler(rotation);
    return FromEuler(angles.x, angles.y, 0);
}

Quaternion EntityTurn::target() const
{
    const Transform* body = m_entity.transform();
    return WithoutRoll(m_now.isTurning || !body ? m_now.target : body->localRotation());
}

void EntityTurn::Rotate(Quaternion rotation)
{
    Transform* body = m_entity.transform();
    body->setLocalRotation(rotation);
    // Reads the value back instead of keeping the argument, so that Update compares with what the
    // transform really holds.
    m_now.last = body->localRotation();
}

void EntityTurn::Wait()
{
    if (const Transform* body = m_entity.transform())
        m_now.last = body->localRotation();
}

void EntityTurn::Aim(Quaternion rotation, float speed)
{
    // A NaN or infinity in any component makes the sum of squares not finite. Such a rotation is
    // ignored and the turn in progress goes on.
    if (!std::isfinite(glm::dot(rotation, rotation)))
        return;
    m_now.isTurning = true;
    m_now.speed = speed;
    m_now.target = rotation;
    Wait();
}

void EntityTurn::AimAlong(Vector3 direction)
{
    // A direction straight up or down has no level part, so it leaves the target alone.
    if (const Vector3 level = Normalized(Vector3(direction.x, 0, direction.z)); !IsNone(level))
        Aim(LookRotation(level));
}

// Reduces target and body to their yaw, then leans the body again if that is in use. This also
// sets the body upright once leaning is turned off.
void EntityTurn::Settle()
{
    const Transform* body = m_entity.transform();
    if (!body)
        return;
    const auto level = [](Quaternion rotation) { return FromEuler(0, ToEuler(rotation).y, 0); };
    m_now.target = level(m_now.target);
    const Quaternion pose = level(body->localRotation());
    Rotate(m_now.leans ? WithoutRoll(LeanWithGround(pose)) : pose);
}

void EntityTurn::Update(float deltaTime)
{
    constexpr float c_reached = 0.1f;   // degrees
    constexpr float c_same = 0.999999f; // cosine of half the angle
    const Transform* body = m_entity.transform();
    if (!m_now.isTurning || !body)
        return;
    const Quaternion from = body->localRotation();
    // The limit corresponds to about 0.16 degrees. The absolute value is needed because a
    // quaternion and its negative are the same rotation.
    if (std::abs(glm::dot(from, m_now.last)) < c_same)
        return Move_StopRotaction();
    // Only the yaw decides whether the target is reached, so a changing slope does not keep the
    // turn going.
    const float away = std::abs(DeltaAngle(ToEuler(target()).y, ToEuler(from).y));
    const bool isReached = away < c_reached;
    if (m_now.leans)
        m_now.target = LeanWithGround(m_now.target);
    // At speed 10 and a frame of 0.02 seconds, the body covers a fifth of what remains, so it
    // slows down towards the end. Within 0.1 degrees it takes the rest in one step.
    const float share = isReached ? 1 : Clamp01(rotactionSpeed() * deltaTime);
    const Quaternion pose = target();
    const Quaternion to = glm::dot(from, pose) < 0 ? -pose : pose; // the shorter rotation
    Rotate(glm::normalize(from * (1 - share) + to * share));
    m_now.isTurning = !isReached;
}

// Ground

std::optional<float> EntityTurn::HeightAt(Vector3 point, int mask)
{
    const std::optional<RaycastHit> ground = Ground::Below(point, mask);
    // Over no floor the normal becomes zero, which setUseGroundNormal takes as a sign to measure
    // again.
    m_now.normal = ground ? ground->normal : c_zero;
    return ground ? std::optional(ground->point.y) : std::nullopt;
}

bool EntityTurn::isTooSteep() const
{
    const Vector2 range = GMEntityManager::GroundNormalAngle();
    return m_now.leans && !(m_now.slope > range.x && m_now.slope < range.y);
}

/// Calculates the normal from the floor ahead and behind; keeps the last one where the heights differ too much.
Vector3 EntityTurn::GroundNormal(Quaternion heading)
{
    const float reach = GMEntityManager::GroundNormalUnit();
    const Vector3 forward = heading * c_forward, right = heading * c_right;
    const Vector3 at = m_entity.worldPosition();
    const auto ahead = Ground::Below(at + forward * reach), behind = Ground::Below(at - forward * reach);
    // With floor missing on either side, both the normal and the slope stay as they were.
    if (!ahead || !behind)
        return m_now.normal;
    const float difference = ahead->point.y - behind->point.y;
    const Vector2 range = GMEntityManager::GroundNormalAngle();
    m_now.slope = 0;
    if (difference > range.x && difference < range.y)
    {
        m_now.slope = difference;
        // On level ground, (0, 0, 1) crossed with (1, 0, 0) gives (0, 1, 0). If the floor ahead is
        // higher, the normal tips backwards.
        m_now.normal = glm::cross(Normalized(ahead->point - behind->point), right);
    }
    return m_now.normal;
}

Quaternion EntityTurn::LeanWithGround(Quaternion heading)
{
    const Vector3 normal = GroundNormal(heading);
    // The double cross product is the part of the heading that lies in the plane of the ground. It
    // vanishes if the heading is parallel to the normal, and the heading is then returned as it
    // is.
    const Vector3 along = glm::cross(normal, glm::cross(heading * c_forward, normal));
    return IsNone(along) ? heading : LookRotation(along, normal);
}

Quaternion EntityTurn::OnGround(Vector3 direction, Vector3 normal)
{
    const Quaternion heading = LookRotation(direction);
    if (!m_now.leans)
        return heading;
    // Serves as the fallback that GroundNormal returns when it cannot measure the slope itself.
    m_now.normal = normal;
    return LeanWithGround(heading);
}

void EntityTurn::setUseGroundNormal(bool use)
{
    if (std::exchange(m_now.leans, use) == use)
        return;
    // Measures only when no normal is known yet, so that Settle has one to fall back on.
    if (use && IsNone(m_now.normal))
        HeightAt(m_entity.localPosition(), Ground::floor());
    Settle();
}

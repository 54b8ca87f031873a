#pragma once

#include "engine/physics/RoundCollider.h"

/// Sides on which a character touched colliders during a move. Bits.
enum class CollisionFlags : std::uint8_t
{
    None = 0,
    Sides = 1,
    Above = 2,
    Below = 4
};
ENUMERATION(CollisionFlags)

constexpr bool operator&(CollisionFlags flags, CollisionFlags part)
{
    return static_cast<int>(flags) & static_cast<int>(part);
}
constexpr CollisionFlags& operator|=(CollisionFlags& flags, CollisionFlags more)
{
    return flags = static_cast<CollisionFlags>(static_cast<int>(flags) | static_cast<int>(more));
}

/// Character controller: an upright capsule that moves only on request, along walls, up steps and slopes.
/// There is no gravity, and nothing holds it to the ground. Casts and triggers treat it like any collider.
class CharacterController : public RoundCollider
{
    REGISTERED(CharacterController)

public:
    float slopeLimit = 45;          ///< in degrees
    float stepOffset = 0.3f;        ///< maximum height of a step that it climbs
    float minMoveDistance = 0.001f; ///< shorter moves are ignored

    /// Moves at once and writes the transform. Returns the sides touched; other components of the object are
    /// notified of each collider through `ControllerHitHandler`.
    CollisionFlags Move(Vector3 displacement);
    /// Sides touched during the last move.
    CollisionFlags collisionFlags() const { return m_flags; }

protected:
    void OnEnable() override;
    bool Fit(collision::Shape& shape) const override;

private:
    CollisionFlags m_flags = CollisionFlags::None;
};

#pragma once

#include "engine/physics/RoundCollider.h"

/// Where a character touched something during a move. Bits.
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

/// An upright capsule that moves only when told: along walls, up steps and slopes. Nothing pulls it down, and
/// nothing holds it to the ground. Others meet it like any collider.
class CharacterController : public RoundCollider
{
    REGISTERED(CharacterController)

public:
    float slopeLimit = 45;          ///< degrees
    float stepOffset = 0.3f;        ///< the highest step that it climbs
    float minMoveDistance = 0.001f; ///< shorter moves are ignored

    /// Moves at once and writes the transform. Tells what was touched; what stands beside it on the object hears
    /// of each collider through `ControllerHitHandler`.
    CollisionFlags Move(Vector3 displacement);
    /// Of the last move.
    CollisionFlags collisionFlags() const { return m_flags; }

protected:
    void OnEnable() override;
    bool Fit(collision::Shape& shape) const override;

private:
    CollisionFlags m_flags = CollisionFlags::None;
};

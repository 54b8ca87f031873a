#pragma once

#include "engine/objects/Math.h"

namespace RirUdero
{
class GMEntity;

/// Rotation of an entity's body, also with the slope of the ground.
class EntityTurn
{
public:
    bool moveMoveingUD = false; ///< moves straight up or down, and stays upright

    explicit EntityTurn(GMEntity& entity) : m_entity(entity) {}
    void Release();

    /// Fraction of the rotation per second. A rotation may have a speed of its own, which ends with it.
    float rotactionSpeed() const { return m_now.isTurning && m_now.speed > 0 ? m_now.speed : m_speed; }
    void setRotactionSpeed(float speed)
    {
        m_speed = speed;
        m_now.speed = 0;
    }
    bool useGroundNormal() const { return m_now.leans; }
    void setUseGroundNormal(bool use);
    void Move_StopRotaction() { m_now.isTurning = false; }

    bool isTurning() const { return m_now.isTurning; }
    /// Turns the body by a step towards its target. Stops when something else has rotated the body since.
    void Update(float deltaTime);
    /// Keeps the target for later, while the mover itself rotates the body.
    void Wait();
    /// Sets the target, which the body reaches in steps, at the usual speed for 0.
    void Aim(Quaternion rotation, float speed = 0);
    /// Sets the target to a direction on the ground. Ignores a direction without length.
    void AimAlong(Vector3 direction);
    /// Removes the tilt of a movement: the body stands upright, or leans with the ground.
    void Settle();

    /// Target, or else the present rotation. Without roll on a slope.
    Quaternion target() const;
    /// Returns the rotation on ground with that normal, when looking along a direction.
    Quaternion OnGround(Vector3 direction, Vector3 normal);
    /// Returns whether the slope ahead is too steep for an entity that leans with the ground.
    bool isTooSteep() const;
    /// Returns the ground's height at a point, and stores its normal.
    std::optional<float> HeightAt(Vector3 point, int mask);
    Vector3 normal() const { return m_now.normal; }

private:
    struct State
    {
        bool isTurning = false;
        float speed = 0; ///< of this rotation; 0 for the usual one
        Quaternion target = c_identity;
        Quaternion last = c_identity; ///< to which the last step has rotated the body
        bool leans = false;
        Vector3 normal{0}; ///< normal of the ground
        float slope = 0;   ///< height difference of the ground ahead and behind
    };

    Quaternion WithoutRoll(Quaternion rotation) const;
    void Rotate(Quaternion rotation);
    Quaternion LeanWithGround(Quaternion heading);
    Vector3 GroundNormal(Quaternion heading);

    GMEntity& m_entity;
    float m_speed = 10;
    State m_now;
};

} // namespace RirUdero

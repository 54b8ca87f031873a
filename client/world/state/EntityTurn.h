#pragma once

#include "engine/objects/Math.h"

namespace RirUdero
{
class GMEntity;

/// Rotation of an entity's body, also with the slope of the ground.
class EntityTurn
{
public:
    float rotactionSpeed = 10;  ///< fraction of the rotation per second
    bool moveMoveingUD = false; ///< moves up or down, and keeps its pose

    explicit EntityTurn(GMEntity& entity) : m_entity(entity) {}
    void Release();

    bool useGroundNormal() const { return m_now.leans; }
    void setUseGroundNormal(bool use);
    void Move_StopRotaction();

    /// Turns the body by a step.
    void Update(float deltaTime);
    bool isTurning() const;
    /// Starts from the present rotation, unless the body is turning already.
    void Begin();
    /// Sets the target rotation. A direction of zero ends the rotation.
    void Aim(Vector3 direction, Quaternion rotation);
    /// Sets the target to a direction on the ground. Ignores a direction without length.
    void AimAlong(Vector3 direction);
    /// Keeps the present direction, either upright or leaning with the ground.
    void Settle(bool leans);

    /// Target rotation, without roll on a slope.
    Quaternion target() const;
    Quaternion level() const; ///< present rotation, but upright
    /// Returns the rotation on ground with that normal, when looking along a direction.
    Quaternion OnGround(Vector3 direction, Vector3 normal);
    /// Returns whether the slope ahead is too steep for an entity that leans with the ground.
    bool isTooSteep() const;
    /// Returns the ground's height at a point, and stores the slope.
    std::optional<float> HeightAt(Vector3 point, int mask);

private:
    struct State
    {
        Vector3 direction{0}; ///< zero while the body doesn't turn
        Quaternion target = c_identity;
        bool leans = false;
        Vector3 normal{0}; ///< normal of the ground
        float slope = 0;   ///< height difference of the ground ahead and behind
    };

    void LeanWithGround();
    Vector3 GroundNormal();

    GMEntity& m_entity;
    State m_now;
};

} // namespace RirUdero

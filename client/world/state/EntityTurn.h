#pragma once

#include "engine/objects/Math.h"

namespace RirUdero
{
class GMEntity;

/// Where an entity's body turns to, and how it leans with the ground.
class EntityTurn
{
public:
    float rotactionSpeed = 10;  ///< share of the turn in a second
    bool moveMoveingUD = false; ///< rises or sinks, and keeps its pose

    explicit EntityTurn(GMEntity& entity) : m_entity(entity) {}
    void Release();

    bool useGroundNormal() const { return m_now.leans; }
    void setUseGroundNormal(bool use);
    void Move_StopRotaction();

    /// Turns the body by a step.
    void Update(float deltaTime);
    bool isTurning() const;
    /// Turns from how it stands now, unless a turn is under way.
    void Begin();
    /// Lets the body turn to a rotation. The direction says that there is something to turn to; zero ends the turn.
    void Aim(Vector3 direction, Quaternion rotation);
    /// The same for a direction on the ground; nothing without a length.
    void AimAlong(Vector3 direction);
    /// Lets the body stand level as it looks now, or lean with the ground.
    void Settle(bool leans);

    /// On a slope it does not roll.
    Quaternion target() const;
    Quaternion level() const; ///< as it looks now, but upright
    /// How it stands there on the ground, looking along a direction.
    Quaternion OnGround(Vector3 direction, Vector3 normal);
    /// Whoever leans with the ground climbs nothing steeper than that allows.
    bool isTooSteep() const;
    /// The height there, whose slope is noted.
    std::optional<float> HeightAt(Vector3 point, int mask);

private:
    struct State
    {
        Vector3 direction{0}; ///< zero when it does not turn
        Quaternion target = c_identity;
        bool leans = false;
        Vector3 normal{0}; ///< of the ground
        float slope = 0;   ///< how much higher the ground is ahead than behind
    };

    void LeanWithGround();
    Vector3 GroundNormal();

    GMEntity& m_entity;
    State m_now;
};

} // namespace RirUdero

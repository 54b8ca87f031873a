#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"

class b2Body;

/// Moves its object in the x-y plane, with all 2D colliders on and below it. The fields may be written at any
/// time and hold from the next fixed step on.
class RigidBody2D : public Component
{
    REGISTERED(RigidBody2D)

public:
    Vector2 velocity{0};       ///< units per second
    float angularVelocity = 0; ///< degrees per second
    bool simulated = true;     ///< else it stands still, touches nothing and hears of nothing
    float gravityScale = 1;
    float drag = 0;
    bool freezeRotation = false;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class World2D;

    b2Body* m_body = nullptr; ///< while it is enabled
    Vector2 m_place{0};       ///< where it last was; anywhere else, someone else has moved it
    float m_angle = 0;        ///< radians
    bool m_resumes = false;   ///< simulated again since the last step
};

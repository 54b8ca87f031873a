#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"

class b2Body;

/// Moves its object in the x-y plane, with all 2D colliders on and below it. Changes of the fields take
/// effect in the next fixed step.
class RigidBody2D : public Component
{
    REGISTERED(RigidBody2D)

public:
    Vector2 velocity{0};       ///< in units per second
    float angularVelocity = 0; ///< in degrees per second
    bool simulated = true;     ///< false: stands still, without contacts
    float gravityScale = 1;
    float drag = 0;
    bool freezeRotation = false;

protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class World2D;

    b2Body* m_body = nullptr; ///< null while it is disabled
    Vector2 m_place{0};       ///< last position; any other one was set by other code
    float m_angle = 0;        ///< in radians
    bool m_resumes = false;   ///< simulated again since the last step
};

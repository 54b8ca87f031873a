#pragma once

#include "engine/objects/SceneObject.h"

/// Moves an object around another one, on a circle or an ellipse, or back and forth on the upper half of one.
class XRotationMove : public Component
{
    REGISTERED(XRotationMove)

public:
    enum class motiontype : std::int32_t
    {
        None = 1,
        HalfEllipse = 2,
        Ellipse = 3,
        Circle = 4
    };

    Ref<SceneObject> obj;   ///< moves together with this component
    Ref<SceneObject> Point; ///< centre
    float angle = 0;        ///< a full turn is about 0.11
    float speed = 0.05f;    ///< change of the angle per second
    float Circular_R = 0;
    float Ellipse_a = 0;
    float Ellipse_b = 0;
    motiontype motiontype_m = motiontype::None;

    /// Sets the distance from the centre.
    void Move(float x, float y);

    static float Ellipse_X(float a, float angle) { return a * std::cos(Phase(angle)); }
    static float Ellipse_Y(float b, float angle) { return b * std::sin(Phase(angle)); }
    static float Circular_X(float r, float a, float angle) { return Ellipse_X(r, angle) + a; }
    static float Circular_Y(float r, float b, float angle) { return Ellipse_Y(r, angle) + b; }

protected:
    void Update() override;
    void OnDestroy() override;

private:
    static float Phase(float angle) { return angle * 57.29578f; }

    bool isturn = false; ///< whether it is moving back
};

ENUMERATION(XRotationMove::motiontype)

#pragma once

#include "engine/objects/SceneObject.h"

/// Leads an object around another one, on a circle, an ellipse, or to and fro on the upper half of one.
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

    Ref<SceneObject> obj;   ///< goes with this component
    Ref<SceneObject> Point; ///< the middle
    float angle = 0;        ///< one turn is about 0.11
    float speed = 0.05f;    ///< of the angle, a second
    float Circular_R = 0;
    float Ellipse_a = 0;
    float Ellipse_b = 0;
    motiontype motiontype_m = motiontype::None;

    /// So far from the middle.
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

    bool isturn = false; ///< on its way back
};

ENUMERATION(XRotationMove::motiontype)

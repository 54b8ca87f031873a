#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Curve.h"

class MMOCamera;

/// Turns the world camera on its object round and round, and up and down within its limits.
class MMOCameraRotate : public Component
{
    REGISTERED(MMOCameraRotate)

public:
    // Degrees a frame, over the frame's seconds.
    Curve m_XCurve = Curve::EaseInOut(0, 0, 3, 40);
    Curve m_YCurve = Curve::EaseInOut(0, 0, 3, 40);
    float m_XSpeed = 0;  ///< factor of the yaw
    float m_YSpeed = 10; ///< factor of the pitch; negative while it goes down

protected:
    void Start() override;
    void Update() override;

private:
    Ref<MMOCamera> m_MMOCamera;
};

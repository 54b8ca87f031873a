#include "client/scene/camera/MMOCameraRotate.h"

#include "client/scene/camera/MMOCamera.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

REGISTER(MMOCameraRotate, Component)
{
    c.Field<&MMOCameraRotate::m_XCurve>("m_XCurve");
    c.Field<&MMOCameraRotate::m_YCurve>("m_YCurve");
    c.Field<&MMOCameraRotate::m_XSpeed>("m_XSpeed");
    c.Field<&MMOCameraRotate::m_YSpeed>("m_YSpeed");
}

void MMOCameraRotate::Start()
{
    m_MMOCamera = GetComponent<MMOCamera>();
}

void MMOCameraRotate::Update()
{
    if (!m_MMOCamera)
        return;
    const float pitch = m_MMOCamera->m_RotateAngles.x;
    if (pitch >= m_MMOCamera->m_ZoomRotateXMax - 30)
        m_YSpeed = -m_YSpeed;
    else if (pitch <= m_MMOCamera->m_ZoomRotateXMin + 10)
        m_YSpeed = std::abs(m_YSpeed);
    const auto seconds = static_cast<float>(Clock::deltaTime());
    m_MMOCamera->SimpleControll(m_XSpeed * m_XCurve.Evaluate(seconds), m_YSpeed * m_YCurve.Evaluate(seconds),
                                0);
}

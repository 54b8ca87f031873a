#include "client/scene/posteffects/CameraDynamicResolution.h"

#include "client/core/LateOrder.h"
#include "engine/device/Screen.h"
#include "engine/objects/Register.h"

REGISTER(CameraDynamicResolution, Component)
{
    c.ExecutionOrder(LateOrder::c_onCamera);
    c.Operation<&CameraDynamicResolution::SetResolution>("SetResolution");
}

void CameraDynamicResolution::OnCreate()
{
    if (auto* camera = GetComponent<Camera>())
        camera->allowDynamicResolution = true;
}

void CameraDynamicResolution::LateUpdate()
{
    if (std::exchange(m_OldScaleFactor, m_ScaleFactor) != m_ScaleFactor)
        Screen::settings.bufferScale = Vector2(m_ScaleFactor);
}

/*
 * Applies the camera's scale to the buffer scale in the screen settings, but only when the value
 * has changed.
 */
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
    if (std::exchange(m_OldScaleFactor, m_ScaleFactor) == m_ScaleFactor)
        return;
    // Moves this component to the end of the list, where the scale in use belongs, without a
    // double entry.
    std::erase(s_scaling.stored(), this);
    s_scaling.emplace_back(this);
    Screen::settings.bufferScale = Vector2(m_ScaleFactor);
}

void CameraDynamicResolution::OnDisable()
{
    // Lets LateUpdate apply a scale other than 1 again after the component is enabled.
    m_OldScaleFactor = 1;
    auto& scaling = s_scaling.stored();
    // If one component set 0.8 and a later one 0.5, disabling the later one brings back 0.8, and
    // disabling both brings back 1.
    if (std::erase(scaling, this) > 0)
        Screen::settings.bufferScale = Vector2(scaling.empty() ? 1 : scaling.back()->m_ScaleFactor);
}

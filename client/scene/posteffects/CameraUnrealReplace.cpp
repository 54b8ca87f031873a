/*
 * Raises the effect's `grayScaleAmount` step by step to 0.8: SetGrayUnreal starts or cancels the
 * fade, Update advances it, and both write to the component found by Start.
 */
#include "client/scene/posteffects/CameraUnrealReplace.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

REGISTER(CameraUnrealReplace, Component)
{
    c.Field<&CameraUnrealReplace::Speed>("Speed");
    c.Operation<&CameraUnrealReplace::SetGrayUnreal>("SetGrayUnreal");
}

void CameraUnrealReplace::Start()
{
    m_effect = GetComponent<XImageEffects::CameraUnreal>();
}

void CameraUnrealReplace::SetGrayUnreal(bool isGray)
{
    m_isGray = isGray;
    lerpValue = 0;
    if (m_effect && !isGray)
        m_effect->grayScaleAmount = 0;
}

void CameraUnrealReplace::Update()
{
    constexpr float c_max = 0.8f;
    if (!m_isGray)
        return;
    // With Speed 5 and frames of 0.02 s an update adds 0.1, so the fade takes about eight updates.
    lerpValue =
        std::min(lerpValue + static_cast<float>(Clock::deltaTime()) * static_cast<float>(Speed), c_max);
    if (m_effect)
        m_effect->grayScaleAmount = lerpValue;
    // The limit above yields exactly `c_max`, so this ends the fade and leaves the grey in place.
    m_isGray = lerpValue < c_max;
}

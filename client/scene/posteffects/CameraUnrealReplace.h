#pragma once

#include "client/scene/posteffects/CameraUnreal.h"

/// Fades in the grey look of the camera's `CameraUnreal`.
class CameraUnrealReplace : public Component
{
    REGISTERED(CameraUnrealReplace)

public:
    std::int32_t Speed = 5; ///< a second

    /// Starts again from full colour, or restores full colour at once.
    void SetGrayUnreal(bool isGray);

protected:
    void Start() override;
    void Update() override;

private:
    Ref<XImageEffects::CameraUnreal> m_effect;
    bool m_isGray = false;
    float lerpValue = 0;
};

#pragma once

#include "client/scene/posteffects/CameraUnreal.h"

/// Fades the grey look of the camera beside it in.
class CameraUnrealReplace : public Component
{
    REGISTERED(CameraUnrealReplace)

public:
    std::int32_t Speed = 5; ///< a second

    /// Anew from full colour; or back to it at once.
    void SetGrayUnreal(bool isGray);

protected:
    void Start() override;
    void Update() override;

private:
    Ref<XImageEffects::CameraUnreal> m_effect;
    bool m_isGray = false;
    float lerpValue = 0;
};

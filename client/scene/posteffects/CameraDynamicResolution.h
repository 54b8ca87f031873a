#pragma once

#include "engine/rendering/camera/Camera.h"

/// Scales the buffers that its camera draws to.
class CameraDynamicResolution : public Component
{
    REGISTERED(CameraDynamicResolution)

public:
    /// 0 to 1.
    void SetResolution(float scaleFactor) { m_ScaleFactor = Clamp01(scaleFactor); }

protected:
    void OnCreate() override;
    void LateUpdate() override;

private:
    float m_OldScaleFactor = 1; ///< at which the picture is drawn now
    float m_ScaleFactor = 1;
};

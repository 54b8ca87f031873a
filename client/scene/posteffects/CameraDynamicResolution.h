#pragma once

#include "engine/objects/State.h"
#include "engine/rendering/camera/Camera.h"

/// Scales the buffers that the camera draws to.
class CameraDynamicResolution : public Component
{
    REGISTERED(CameraDynamicResolution)

public:
    /// From 0 to 1.
    void SetResolution(float scaleFactor) { m_ScaleFactor = Clamp01(scaleFactor); }

protected:
    void OnCreate() override;
    void LateUpdate() override;
    void OnDisable() override;

private:
    /// Enabled components that have changed the scale, which all cameras share. The last one's scale is used.
    static inline State<std::vector<Ref<CameraDynamicResolution>>> s_scaling;

    float m_OldScaleFactor = 1; ///< present scale
    float m_ScaleFactor = 1;
};

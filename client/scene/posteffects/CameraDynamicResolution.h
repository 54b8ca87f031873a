#pragma once

#include "engine/objects/State.h"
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
    void OnDisable() override;

private:
    /// Enabled ones that have changed the scale, which all cameras share. The last one's is in force.
    static inline State<std::vector<Ref<CameraDynamicResolution>>> s_scaling;

    float m_OldScaleFactor = 1; ///< at which the picture is drawn now
    float m_ScaleFactor = 1;
};

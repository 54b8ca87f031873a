#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"

/// Holds its object at a pitch and yaw, turned further by a fixed offset. Degrees.
class RotateFollow : public Component
{
    REGISTERED(RotateFollow)

public:
    void SetControllValues(float x, float y);

protected:
    void LateUpdate() override;

private:
    Vector2 m_OriginalAngles{0}; ///< pitch and yaw that were asked for
    Vector2 m_RotateAngles{0};   ///< pitch and yaw that are shown
    float m_OffsetRotateX = 0, m_OffsetRotateY = 0;
    float m_ZoomRotateXMin = -5, m_ZoomRotateXMax = 73;
    float m_ZoomRotateYMin = -360, m_ZoomRotateYMax = 360;
};

#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Curve.h"

class Tween;

namespace XGUI
{

/// Swings its object back and forth with pauses, or rotates it along a curve in an endless loop.
class XFlickerTween : public Component
{
    REGISTERED(XFlickerTween)

public:
    enum class DealType : std::int32_t
    {
        Code = 0,
        Curve = 1
    };
    enum class MoveStatu : std::int32_t
    {
        Runing = 0,
        Wait = 1
    };

    Curve animCurve = Curve::EaseInOut(0, 0, 3, 40);
    float m_Angle = 25;    ///< to each side, or at the end of the curve, in degrees
    float m_SpaceTime = 1; ///< duration of the swing, in seconds
    float m_WaitTime = 1;  ///< duration of the pause, in seconds
    float m_Speed = 500;   ///< in degrees per second
    DealType m_DealType = DealType::Code;
    bool autoPlay = true;

    /// Rotates along the curve.
    void Play();
    /// Updates the swing for one frame.
    void PlayEffct();
    void ResetRota();
    /// Resets the rotation. With `replay`, starts along the curve again.
    void Reset(bool replay);

protected:
    void OnEnable() override;
    void Update() override;
    void OnDisable() override;
    void OnDestroy() override { OnDisable(); }

private:
    MoveStatu m_MoveStatu = MoveStatu::Runing;
    float t_Spacetime = 0;
    float t_WaitTime = 0;
    Ref<Tween> m_swing; ///< along the curve
    float m_start = 0;  ///< its angle at the start
};

} // namespace XGUI

ENUMERATION(XGUI::XFlickerTween::DealType)
ENUMERATION(XGUI::XFlickerTween::MoveStatu)

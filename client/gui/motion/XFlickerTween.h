#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Curve.h"

namespace XGUI
{

/// Swings its object to and fro with rests in between, or turns it along a curve without end.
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
    float m_Angle = 25;    ///< degrees to each side, or at the curve's end
    float m_SpaceTime = 1; ///< seconds that it swings
    float m_WaitTime = 1;  ///< seconds that it rests
    float m_Speed = 500;   ///< degrees a second
    DealType m_DealType = DealType::Code;
    bool autoPlay = true;

    /// Turns it along the curve.
    void Play();
    /// One frame of the swing.
    void PlayEffct();
    void ResetRota();
    /// Turns it upright, and then along the curve again if `replay`.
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
};

} // namespace XGUI

ENUMERATION(XGUI::XFlickerTween::DealType)
ENUMERATION(XGUI::XFlickerTween::MoveStatu)

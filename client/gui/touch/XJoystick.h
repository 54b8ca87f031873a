#pragma once

#include "client/core/VirtualInputManager.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/OneFinger.h"

namespace XGUI
{

/// The stick on the screen. A finger that holds it moves two virtual axes.
class XJoystick : public UIElement,
                  public PointerDownHandler,
                  public PointerUpHandler,
                  public DragHandler,
                  public OneFinger
{
    REGISTERED(XJoystick)

public:
    enum class AxisOption : std::int32_t
    {
        Both = 0,
        OnlyHorizontal = 1,
        OnlyVertical = 2
    };

    bool followDownPos = false;       ///< it jumps to where the finger touched down
    std::int32_t MovementRange = 100; ///< how far the knob goes
    /// Any direction gives axes with a length of the range; otherwise they go from -1 to 1 with the knob.
    bool isNormalized = true;
    AxisOption axesToUse = AxisOption::Both;
    std::string horizontalAxisName = "Horizontal";
    std::string verticalAxisName = "Vertical";
    bool isCanDrag = true;
    bool isShowBg = false; ///< fully there while idle too
    float fadeUp = 0.7f;   ///< alpha while idle
    float tweenTime = 0.3f;

    // For scripts. Double clicks are only noticed while someone listens to single ones too.
    Action<> onSingleCall;
    Action<> onDoubleCall;
    Action<> onDrag; ///< each movement

    bool isDown() const { return m_isDown; }
    /// After a change of `followDownPos`.
    void SetFreeBack();
    /// Fades to how it looks now.
    void PlayEffect(bool instant);
    void UpdateVirtualAxes(Vector2 value);

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;

protected:
    void OnEnable() override;
    void Start() override;
    void Update() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    using VirtualAxis = VirtualInputManager::VirtualAxis;
    static Ref<VirtualAxis> ObtainAxis(const std::string& name);
    float range() const { return static_cast<float>(std::max(MovementRange, 1)); }
    void UpdatePivotPosition(const PointerEvent& event);
    void UpdateRotateBg();
    void VirtualReset();
    void CheckClick();

    bool m_isDown = false;
    bool callSingle = false;    ///< the press may still be a click
    double singleClickTime = 0; ///< of that press
    bool onceClick = false;     ///< one click came; a second one soon makes a double click
    double firstClickTime = 0;

    Ref<VirtualAxis> m_HorizontalVirtualAxis;
    Ref<VirtualAxis> m_VerticalVirtualAxis;

    Vector2 m_StartPos{0};
    Ref<RectTransform> m_Background;
    Ref<RectTransform> m_JoystickPivot; ///< the knob
    Ref<RectTransform> m_RotateBg;      ///< shows the direction
    Ref<RectTransform> m_FreeBack;      ///< shown while it follows the finger
};

} // namespace XGUI

ENUMERATION(XGUI::XJoystick::AxisOption)

#pragma once

#include "client/core/VirtualInputManager.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/OneFinger.h"

namespace XGUI
{

/// On-screen joystick that controls two virtual axes.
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

    bool followDownPos = false;       ///< whether it moves to the point where the finger goes down
    std::int32_t MovementRange = 100; ///< maximum distance of the knob from the middle
    /// Whether the axes always have the length of the range; otherwise they go from -1 to 1 with the knob.
    bool isNormalized = true;
    AxisOption axesToUse = AxisOption::Both;
    std::string horizontalAxisName = "Horizontal";
    std::string verticalAxisName = "Vertical";
    bool isCanDrag = true;
    bool isShowBg = false; ///< whether it is fully visible while not in use
    float fadeUp = 0.7f;   ///< alpha while not in use
    float tweenTime = 0.3f;

    // For scripts. Double clicks are only reported while `onSingleCall` is set.
    Action<> onSingleCall;
    Action<> onDoubleCall;
    Action<> onDrag; ///< called for each movement

    bool isDown() const { return m_isDown; }
    /// Call it after a change of `followDownPos`.
    void SetFreeBack();
    /// Fades to its current state.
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
    static void Drive(Ref<VirtualAxis>& axis, const std::string& name, float value);
    float range() const { return static_cast<float>(std::max(MovementRange, 1)); }
    void UpdatePivotPosition(const PointerEvent& event);
    void UpdateRotateBg();
    void VirtualReset();
    void CheckClick();

    bool m_isDown = false;
    bool callSingle = false;    ///< whether the press may be a click
    double singleClickTime = 0; ///< time of that press
    bool onceClick = false;     ///< whether a first click waits for a second one
    double firstClickTime = 0;

    Ref<VirtualAxis> m_HorizontalVirtualAxis;
    Ref<VirtualAxis> m_VerticalVirtualAxis;

    Vector2 m_StartPos{0};
    Ref<RectTransform> m_Background;
    Ref<RectTransform> m_JoystickPivot; ///< knob
    Ref<RectTransform> m_RotateBg;      ///< shows the direction
    Ref<RectTransform> m_FreeBack;      ///< visible while it follows the finger
};

} // namespace XGUI

ENUMERATION(XGUI::XJoystick::AxisOption)

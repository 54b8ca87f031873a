/*
 * Turns a finger's movement into the position of a knob and the values of two named virtual axes.
 * A movement goes through UpdatePivotPosition and UpdateVirtualAxes to Drive, and the release sets
 * the knob and axes back to zero. A press without movement may become a single or double click,
 * which callSingle and onceClick keep track of. The axes are obtained in OnEnable and removed in
 * OnDisable, while the parts are looked up once in Start and may be null.
 */
#include "client/gui/touch/XJoystick.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/ScreenPoints.h"

using namespace XGUI;

REGISTER_ENUM(XJoystick::AxisOption)
{
    c.Value("Both", XJoystick::AxisOption::Both);
    c.Value("OnlyHorizontal", XJoystick::AxisOption::OnlyHorizontal);
    c.Value("OnlyVertical", XJoystick::AxisOption::OnlyVertical);
}

REGISTER(XJoystick, UIElement)
{
    using T = XJoystick;
    c.Field<&T::followDownPos>("followDownPos");
    c.Field<&T::MovementRange>("MovementRange");
    c.Field<&T::isNormalized>("isNormalized");
    c.Field<&T::axesToUse>("axesToUse");
    c.Field<&T::horizontalAxisName>("horizontalAxisName");
    c.Field<&T::verticalAxisName>("verticalAxisName");
    c.Field<&T::isCanDrag>("isCanDrag");
    c.Field<&T::isShowBg>("isShowBg");
    c.Field<&T::fadeUp>("fadeUp");
    c.Field<&T::tweenTime>("tweenTime");
    c.Callback<&T::onSingleCall>("onSingleCall");
    c.Callback<&T::onDoubleCall>("onDoubleCall");
    c.Callback<&T::onDrag>("onDrag");
    c.Property<&T::isDown>("isDown");
    c.Operation<&T::SetFreeBack>("SetFreeBack");
    c.Operation<&T::PlayEffect>("PlayEffect");
    c.Operation<&T::UpdateVirtualAxes>("UpdateVirtualAxes");
    c.Operation<&T::OnPointerDown>("OnPointerDown");
    c.Operation<&T::OnPointerUp>("OnPointerUp");
    c.Operation<&T::OnDrag>("OnDrag");
}

static constexpr float CLICKPRESS_TIME = 0.2f; ///< maximum time between the releases of a double click
static constexpr float CHECK_CLICK_TIME = 1;   ///< maximum duration of a click

// Reuses an axis that is already registered under the name, so joysticks with the same name drive
// the same object.
Ref<XJoystick::VirtualAxis> XJoystick::ObtainAxis(const std::string& name)
{
    if (Ref<VirtualAxis> known = VirtualInputManager::VirtualAxisReference(name))
        return known;
    Ref<VirtualAxis> axis = New<VirtualAxis>(name);
    VirtualInputManager::RegisterVirtualAxis(axis);
    return axis;
}

void XJoystick::OnEnable()
{
    UIElement::OnEnable();
    m_HorizontalVirtualAxis = ObtainAxis(horizontalAxisName);
    m_VerticalVirtualAxis = ObtainAxis(verticalAxisName);
}

void XJoystick::Start()
{
    auto find = [this](std::string_view path) { return RectTransform::Of(transform()->Find(path)); };
    m_Background = find("Background");
    m_JoystickPivot = find("Background/Pivot");
    m_RotateBg = find("Background/RotateBg");
    m_FreeBack = find("FreeBackground");
    if (m_Background)
        m_StartPos = m_Background->anchoredPosition(); // stays valid on screens of other sizes
    SetFreeBack();
    PlayEffect(true);
}

void XJoystick::OnDisable()
{
    // A disabled joystick is not notified of the release.
    m_isDown = false;
    PlayEffect(true);
    // Must come before the axes are removed, so that they are left at 0 and not at the last
    // deflection.
    VirtualReset();
    m_HorizontalVirtualAxis->Remove();
    m_VerticalVirtualAxis->Remove();
    UIElement::OnDisable();
}

void XJoystick::OnDestroy()
{
    onSingleCall.Clear();
    onDoubleCall.Clear();
    onDrag.Clear();
    isShowBg = false;
}

void XJoystick::SetFreeBack()
{
    if (m_FreeBack)
        m_FreeBack->sceneObject()->SetActive(followDownPos);
}

// Alpha is 1 while the joystick is held or isShowBg is set, otherwise fadeUp. Callers must
// therefore set m_isDown first. Parts that are null or have no Graphic are skipped.
void XJoystick::PlayEffect(bool instant)
{
    for (const Ref<RectTransform>& part : {m_Background, m_JoystickPivot})
        if (auto* graphic = part ? part->GetComponent<Graphic>() : nullptr)
            graphic->CrossFadeAlpha(m_isDown || isShowBg ? 1 : fadeUp, instant ? 0 : tweenTime, true);
}

void XJoystick::OnPointerDown(PointerEvent& event)
{
    m_isDown = true;
    PlayEffect(false);
    Vector2 place;
    if (followDownPos && m_Background &&
        ScreenPoints::ToLocal(*rectTransform(), event.position, event.pressCamera(), place))
        m_Background->setLocalPosition({place, 0});
    // Without a click callback the knob jumps to the finger at once. With one, it waits for the
    // first drag, so that a mere click does not move the axes.
    if (!onSingleCall)
        return UpdatePivotPosition(event);
    callSingle = true;
    singleClickTime = Clock::gameTime();
}

void XJoystick::OnDrag(PointerEvent& event)
{
    // Any drag rules out a click, even if isCanDrag keeps the knob in place.
    callSingle = false;
    if (isCanDrag)
    {
        UpdatePivotPosition(event);
        UpdateRotateBg();
    }
    onDrag(); // last, since it may hide the joystick
}

void XJoystick::UpdatePivotPosition(const PointerEvent& event)
{
    Vector2 place;
    if (!m_Background || !m_JoystickPivot ||
        !ScreenPoints::ToLocal(*m_Background, event.position, event.pressCamera(), place))
        return;
    if (axesToUse != AxisOption::Both && axesToUse != AxisOption::OnlyHorizontal)
        place.x = 0;
    if (axesToUse != AxisOption::Both && axesToUse != AxisOption::OnlyVertical)
        place.y = 0;
    // Shortens the vector but keeps its direction: with a range of 100, (150, 200) has the length
    // 250 and becomes (60, 80).
    if (glm::length(place) > range())
        place = Normalized(place) * range();
    m_JoystickPivot->setLocalPosition({place, 0});
    UpdateVirtualAxes(place);
}

void XJoystick::UpdateVirtualAxes(Vector2 value)
{
    // range() is at least 1, so this never divides by zero. For a range of 100, the knob at (30,
    // 40) gives (0.3, 0.4); with isNormalized that becomes (0.6, 0.8) and then (60, 80), however
    // far the knob is out.
    value /= range();
    if (isNormalized)
        value = Normalized(value) * range();
    Drive(m_HorizontalVirtualAxis, horizontalAxisName, value.x);
    Drive(m_VerticalVirtualAxis, verticalAxisName, value.y);
}

void XJoystick::Drive(Ref<VirtualAxis>& axis, const std::string& name, float value)
{
    if (!axis)
        return;
    // The old axis is set to 0 before the switch, since nothing here would update it afterwards.
    // The reference parameter replaces the member itself, so later calls use the new axis.
    if (axis->name != name) // scripts may set the name later
    {
        axis->Update(0);
        axis = ObtainAxis(name);
    }
    axis->Update(value);
}

void XJoystick::UpdateRotateBg()
{
    if (!m_RotateBg || !m_JoystickPivot)
        return;
    m_RotateBg->sceneObject()->SetActive(true);
    const Vector3 knob = m_JoystickPivot->localPosition();
    // The quotient is the same for opposite directions, so the sign of x selects the half: (50,
    // 50) gives 45 - 90 = -45 degrees, and (-50, -50) gives 45 + 90 = 135.
    const float angle =
        knob.x == 0 ? 0 : glm::degrees(std::atan(knob.y / knob.x)) + (knob.x > 0 ? -90.0f : 90.0f);
    m_RotateBg->setRotation(AngleAxis(angle, c_forward));
}

void XJoystick::VirtualReset()
{
    if (m_JoystickPivot)
        m_JoystickPivot->setLocalPosition(c_zero);
    // The background has only left its place if it follows the finger.
    if (m_Background && followDownPos)
        m_Background->setAnchoredPosition(m_StartPos);
    if (m_RotateBg)
        m_RotateBg->sceneObject()->SetActive(false);
    UpdateVirtualAxes(Vector2(0));
}

void XJoystick::OnPointerUp(PointerEvent&)
{
    m_isDown = false;
    PlayEffect(false);
    VirtualReset();
    // Clears the flag before the callbacks run, so that one press is checked for a click once.
    if (std::exchange(callSingle, false))
        CheckClick();
}

void XJoystick::CheckClick()
{
    if (Clock::HasCome(Clock::gameTime(), singleClickTime + CHECK_CLICK_TIME))
        onSingleCall();
    if (!onDoubleCall)
        return;
    // Flips the flag and tests its old value. The first release sets it and stores the time; a
    // second one finds it set, clears it and reports the double click. onSingleCall has its own
    // check above and may be called for both releases.
    if (std::exchange(onceClick, !onceClick))
        onDoubleCall();
    else
        firstClickTime = Clock::gameTime();
}

void XJoystick::Update()
{
    // Forgets a first click that got no partner in time. Releases at 10.0 and 10.15 s make a
    // double click; after one at 10.0, a release at 10.5 counts as a first click again.
    if (onceClick && onDoubleCall && !Clock::HasCome(Clock::gameTime(), firstClickTime + CLICKPRESS_TIME))
        onceClick = false;
}

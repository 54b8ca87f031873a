/*
 * Presses a named virtual button when the first finger goes down and releases it when the last one
 * goes up. m_pointers holds the fingers in between, so more fingers cause no further calls.
 */
#include "client/gui/touch/XJoystickButton.h"

#include "engine/objects/Register.h"
#include "engine/ui/PointerEvent.h"

using namespace XGUI;

REGISTER(XJoystickButton, Component)
{
    using T = XJoystickButton;
    c.Interface<XIEvent>();
    c.Field<&T::AxisName>("AxisName");
    c.Field<&T::value>("value");
    c.Callback<&T::OnPointer>("OnPointer");
    c.Property<&T::ButtonName, &T::setButtonName>("ButtonName");
    c.Operation<&T::OnPointerDown>("OnPointerDown");
    c.Operation<&T::OnPointerUp>("OnPointerUp");
    c.Operation<&T::ClearEvent>("ClearEvent");
}

void XJoystickButton::OnEnable()
{
    m_ButtonName = name();
    ObtainButton();
}

void XJoystickButton::OnDisable()
{
    // Without this, a finger whose release never arrives would make the next press look like a
    // second finger, and it would be ignored.
    m_pointers.clear();
    if (m_VerticalVirtualButton)
        m_VerticalVirtualButton->Released();
}

// Runs again for each first press, since name, axis and value can change. A button that another
// object registered under the name is shared as it is; its own one is replaced if AxisName or
// value differ.
void XJoystickButton::ObtainButton()
{
    m_VerticalVirtualButton = VirtualInputManager::VirtualButtonReference(m_ButtonName);
    const bool isOwn = m_VerticalVirtualButton && m_VerticalVirtualButton == m_own;
    if (isOwn && (m_own->axisName != AxisName || m_own->value != value)) // scripts may set them later
        m_own->Remove();
    else if (m_VerticalVirtualButton)
        return;
    m_VerticalVirtualButton = m_own = New<VirtualInputManager::VirtualButton>(m_ButtonName, AxisName, value);
    VirtualInputManager::RegisterVirtualButton(m_own);
}

void XJoystickButton::OnPointerDown(PointerEvent& event)
{
    const bool isHeld = !m_pointers.empty();
    m_pointers.insert(event.pointerId);
    if (isHeld)
        return;
    ObtainButton();
    m_VerticalVirtualButton->Pressed();
    OnPointer(true); // last, since it may hide the button, which releases it
}

void XJoystickButton::OnPointerUp(PointerEvent& event)
{
    m_pointers.erase(event.pointerId);
    if (!m_pointers.empty())
        return;
    if (m_VerticalVirtualButton)
        m_VerticalVirtualButton->Released();
    OnPointer(false);
}

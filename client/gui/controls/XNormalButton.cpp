/*
 * Turns a press that is held long enough into a long click and keeps it from also counting as a
 * click. The first pointer to press owns the button; its press starts a delayed call of
 * OnLongClick, which release, exit or disabling cancels. The outcome stays in longCalled until the
 * next press by an owning pointer.
 */
#include "client/gui/controls/XNormalButton.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XNormalButton, Button)
{
    c.Interface<XIEvent>();
    c.Callback<&XNormalButton::onLongClickHandler>("onLongClickHandler");
    c.Callback<&XNormalButton::onPointerDown>("onPointerDown");
    c.Callback<&XNormalButton::onPointerUp>("onPointerUp");
    c.Callback<&XNormalButton::onPointerExit>("onPointerExit");
    c.Field<&XNormalButton::longPressTime>("m_longPressTime", "longPressTime");
    c.Field<&XNormalButton::longCalled>("longCalled", Marks::ReadWrite);
    c.Operation<&XNormalButton::OnPointerDown>("OnPointerDown");
    c.Operation<&XNormalButton::OnPointerUp>("OnPointerUp");
    c.Operation<&XNormalButton::OnPointerExit>("OnPointerExit");
    c.Operation<&XNormalButton::OnLongClick>("OnLongClick");
    c.Operation<&XNormalButton::ClearEvent>("ClearEvent");
}

void XNormalButton::OnPointerDown(PointerEvent& event)
{
    if (!m_pointer || m_pointer == event.pointerId)
    {
        m_pointer = event.pointerId;
        longCalled = false;
        StopWaiting();
        // Without a handler no wait starts, so a press of any length stays a click.
        if (onLongClickHandler)
            Invoke("OnLongClick", longPressTime, 0, true);
    }
    onPointerDown();
}

void XNormalButton::OnPointerUp(PointerEvent& event)
{
    if (m_pointer == event.pointerId)
    {
        m_pointer.reset();
        StopWaiting();
    }
    onPointerUp();
}

void XNormalButton::OnPointerExit(PointerEvent& event)
{
    // The pointer keeps its hold, so a second one cannot start a long press in the meantime.
    if (!m_pointer || m_pointer == event.pointerId)
        StopWaiting();
    onPointerExit();
}

void XNormalButton::OnPointerClick(PointerEvent& event)
{
    if (!longCalled)
        Button::OnPointerClick(event);
}

void XNormalButton::OnSubmit(PointerEvent& event)
{
    if (!longCalled)
        Button::OnSubmit(event);
}

void XNormalButton::OnLongClick()
{
    // Set before the handler runs; the click that follows the release is then ignored.
    longCalled = true;
    onLongClickHandler();
}

void XNormalButton::StopWaiting()
{
    CancelInvoke("OnLongClick");
}

void XNormalButton::OnDisable()
{
    m_pointer.reset(); // the release will not be reported
    StopWaiting();
    Button::OnDisable();
}

void XNormalButton::ClearEvent()
{
    for (Action<>* callback : {&onLongClickHandler, &onPointerDown, &onPointerUp, &onPointerExit})
        callback->Clear();
    Drop(onClick);
}

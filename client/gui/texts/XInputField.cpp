/*
 * Adds a click callback to the input field, raised after the base class has handled the click, and
 * drops the value, end-of-edit and click listeners together.
 */
#include "client/gui/texts/XInputField.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XInputField, InputField)
{
    c.Interface<XIEvent>();
    c.Callback<&XInputField::OnPointerClickCallBack>("OnPointerClickCallBack");
    c.Operation<&XInputField::OnPointerClick>("OnPointerClick");
    c.Operation<&XInputField::ClearEvent>("ClearEvent");
}

void XInputField::OnPointerClick(PointerEvent& event)
{
    InputField::OnPointerClick(event);
    OnPointerClickCallBack();
}

void XInputField::ClearEvent()
{
    Drop(onValueChanged);
    Drop(onEndEdit);
    OnPointerClickCallBack.Clear();
}

void XInputField::OnDestroy()
{
    // The base class goes first, while the listeners are still attached.
    InputField::OnDestroy();
    ClearEvent();
}

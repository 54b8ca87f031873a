/*
 * Drops the listeners of onValueChanged on request and, after the base class has cleaned up, on
 * destruction.
 */
#include "client/gui/controls/XDropDown.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XDropDown, Dropdown)
{
    c.Interface<XIEvent>();
    c.Operation<&XDropDown::ClearEvent>("ClearEvent");
}

void XDropDown::ClearEvent()
{
    Drop(onValueChanged);
}

void XDropDown::OnDestroy()
{
    Dropdown::OnDestroy();
    ClearEvent();
}

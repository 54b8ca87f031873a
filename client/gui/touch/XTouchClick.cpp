/*
 * Passes pointer events on one object to callbacks, filtering only clicks, by how far the pointer
 * strayed from where it was pressed.
 */
#include "client/gui/touch/XTouchClick.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XTouchClick, Component)
{
    c.Callback<&XTouchClick::onClick>("onClick");
    c.Callback<&XTouchClick::onPointerDown>("onPointerDown");
    c.Callback<&XTouchClick::onPointerUp>("onPointerUp");
    c.Field<&XTouchClick::distance>("distance");
    c.Operation<&XTouchClick::OnPointerClick>("OnPointerClick");
    c.Operation<&XTouchClick::OnPointerDown>("OnPointerDown");
    c.Operation<&XTouchClick::OnPointerUp>("OnPointerUp");
}

void XTouchClick::OnPointerClick(PointerEvent& event)
{
    // With a distance of 10, a press at (100, 100) and a click at (103, 104) are 5 apart and
    // count; a click at (100, 120) does not. The exact value -1 skips the measurement.
    if (distance == -1 || glm::distance(event.position, event.pressPosition) <= distance)
        onClick(&event);
}

void XTouchClick::OnDestroy()
{
    for (auto* callback : {&onClick, &onPointerDown, &onPointerUp})
        callback->Clear();
}

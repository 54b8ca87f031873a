#include "client/devtools/profiler/XProfilerDragButton.h"

#include "engine/objects/Register.h"

REGISTER(XProfilerDragButton, Button)
{
    c.Field<&XProfilerDragButton::isDrag>("isDrag", Marks::ReadWrite);
    c.Callback<&XProfilerDragButton::onDrag>("onDrag");
}

void XProfilerDragButton::OnDrag(PointerEvent& event)
{
    isDrag = true;
    onDrag.Raise(&event);
}

void XProfilerDragButton::OnPointerClick(PointerEvent& event)
{
    if (event.button != PointerEvent::Left || isDrag)
        return;
    Button::OnPointerClick(event);
    isDrag = false;
}

void XProfilerDragButton::OnDestroy()
{
    Button::OnDestroy();
    onDrag.Clear();
}

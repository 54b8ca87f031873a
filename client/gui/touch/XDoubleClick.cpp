/*
 * Counts clicks while a timer of 0.25 s runs, which the first click starts, and reports the last
 * count when it ends.
 */
#include "client/gui/touch/XDoubleClick.h"

#include "engine/objects/Register.h"
#include "engine/ui/PointerEvent.h"

using namespace XGUI;

REGISTER(XDoubleClick, UIElement)
{
    c.Callback<&XDoubleClick::onClickCount>("onClickCount");
    c.Operation<&XDoubleClick::OnPointerClick>("OnPointerClick");
    c.Operation<&XDoubleClick::onClicks>("onClicks");
}

void XDoubleClick::OnPointerClick(PointerEvent& event)
{
    if (event.dragging)
        return;
    // Another finger counts from 1 again, but its click belongs to the same series.
    const bool isNext = event.clickCount == 1 && IsInvoking("onClicks");
    // Finger A's click gives 1. If finger B's click also arrives with 1 before the timer ends,
    // this makes it 2 and starts no second timer.
    clickCount = isNext ? clickCount + 1 : event.clickCount;
    if (clickCount == 1)
        Invoke("onClicks", 0.25f, 0, true);
}

void XDoubleClick::onClicks()
{
    onClickCount(clickCount);
}

void XDoubleClick::OnDestroy()
{
    UIElement::OnDestroy();
    onClickCount = nullptr;
}

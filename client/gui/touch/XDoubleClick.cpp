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
    clickCount = event.clickCount;
    if (clickCount == 1)
        Invoke("onClicks", 0.25f);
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

/*
 * Registers the drag callbacks and their handlers for scripts, and empties the callbacks on
 * destruction.
 */
#include "client/gui/touch/XTouchDrag.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XTouchDrag, Component)
{
    c.Callback<&XTouchDrag::onDragBegin>("onDragBegin");
    c.Callback<&XTouchDrag::onDrag>("onDrag");
    c.Callback<&XTouchDrag::onDragEnd>("onDragEnd");
    c.Operation<&XTouchDrag::OnBeginDrag>("OnBeginDrag");
    c.Operation<&XTouchDrag::OnDrag>("OnDrag");
    c.Operation<&XTouchDrag::OnEndDrag>("OnEndDrag");
}

void XTouchDrag::OnDestroy()
{
    // The array holds pointers, so the members themselves are cleared and not copies of them.
    for (auto* callback : {&onDragBegin, &onDrag, &onDragEnd})
        callback->Clear();
}

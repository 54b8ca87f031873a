/*
 * Turns the three stages of a drag into callbacks. Each handler hands the address of its event
 * straight to the matching action, with no filter and no state kept between the stages;
 * destruction empties the actions.
 */
#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/PointerEvent.h"

namespace XGUI
{

/// Reports drags that start on its object.
class XTouchDrag : public Component, public BeginDragHandler, public DragHandler, public EndDragHandler
{
    REGISTERED(XTouchDrag)

public:
    Action<Ref<PointerEvent>> onDragBegin;
    Action<Ref<PointerEvent>> onDrag;
    Action<Ref<PointerEvent>> onDragEnd;

    void OnBeginDrag(PointerEvent& event) override { onDragBegin(&event); }
    void OnDrag(PointerEvent& event) override { onDrag(&event); }
    void OnEndDrag(PointerEvent& event) override { onDragEnd(&event); }

protected:
    void OnDestroy() override;
};

} // namespace XGUI

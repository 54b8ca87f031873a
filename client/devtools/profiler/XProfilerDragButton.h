#pragma once

#include "engine/ui/Button.h"
#include "engine/ui/OneFinger.h"

/// A button that can also be dragged. The click that a drag ends with does not count.
class XProfilerDragButton : public Button, public DragHandler, public EndDragHandler, public OneFinger
{
    REGISTERED(XProfilerDragButton)

public:
    bool isDrag = false;
    Action<PointerEvent*> onDrag;

    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent&) override { isDrag = false; }
    void OnPointerClick(PointerEvent& event) override;

protected:
    void OnDestroy() override;
};

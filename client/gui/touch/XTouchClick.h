#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/PointerEvent.h"

namespace XGUI
{

/// Reports clicks, presses and releases on its object.
class XTouchClick : public Component,
                    public PointerClickHandler,
                    public PointerDownHandler,
                    public PointerUpHandler
{
    REGISTERED(XTouchClick)

public:
    Action<Ref<PointerEvent>> onClick;
    Action<Ref<PointerEvent>> onPointerDown;
    Action<Ref<PointerEvent>> onPointerUp;
    float distance = -1; ///< maximum distance of a click in pixels; -1 for no limit

    void OnPointerClick(PointerEvent& event) override;
    void OnPointerDown(PointerEvent& event) override { onPointerDown(&event); }
    void OnPointerUp(PointerEvent& event) override { onPointerUp(&event); }

protected:
    void OnDestroy() override;
};

} // namespace XGUI

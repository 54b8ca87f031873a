#pragma once

#include "engine/objects/Action.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/UIElement.h"

/// Calls back in every frame of a long press. The object's button gets its click all the same.
class XProfilerLongClick : public Component, public PointerDownHandler, public PointerUpHandler
{
    REGISTERED(XProfilerLongClick)

public:
    float triggerTime = 0.2f;         ///< seconds until a press is a long one
    Action<float> onLongFrameTrigger; ///< with the game time at which the press began

    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;

private:
    Ref<Routine> TimeCoroutine();

    Ref<Routine> m_press;
    int m_pointer = 0; ///< that holds it
};

#pragma once

#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"

/// Bar with a marker that follows presses and drags. Its pivot must be at the left edge.
class TimeLineHelper : public UIElement, public PointerDownHandler, public DragHandler, public OneFinger
{
    REGISTERED(TimeLineHelper)

public:
    Ref<RectTransform> target; ///< marker
    Ref<Text> text;            ///< shows the position
    Ref<Slider> slider;        ///< sets the range of the bar; 0 to 1 without it

    void OnPointerDown(PointerEvent& event) override { CalclPos(event); }
    void OnDrag(PointerEvent& event) override { CalclPos(event); }
    void CalclPos(PointerEvent& event);
};

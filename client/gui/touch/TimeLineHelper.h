#pragma once

#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"

/// A bar in which a press or drag puts a marker. Its pivot lies at its left edge.
class TimeLineHelper : public UIElement, public PointerDownHandler, public DragHandler, public OneFinger
{
    REGISTERED(TimeLineHelper)

public:
    Ref<RectTransform> target; ///< the marker
    Ref<Text> text;            ///< shows the place
    Ref<Slider> slider;        ///< gives the range of the bar; 0 to 1 without it

    void OnPointerDown(PointerEvent& event) override { CalclPos(event); }
    void OnDrag(PointerEvent& event) override { CalclPos(event); }
    void CalclPos(PointerEvent& event);
};

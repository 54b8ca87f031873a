/*
 * Turns the pointer position into a place on the bar, moves the marker there and writes the value
 * as text. The slider only supplies the range and is not moved.
 */
#include "client/gui/touch/TimeLineHelper.h"

#include "engine/io/Text.h"
#include "engine/objects/Register.h"
#include "engine/ui/ScreenPoints.h"

REGISTER(TimeLineHelper, UIElement)
{
    c.Field<&TimeLineHelper::target>("target");
    c.Field<&TimeLineHelper::text>("text");
    c.Field<&TimeLineHelper::slider>("slider");
    c.Operation<&TimeLineHelper::OnPointerDown>("OnPointerDown");
    c.Operation<&TimeLineHelper::OnDrag>("OnDrag");
    c.Operation<&TimeLineHelper::CalclPos>("CalclPos");
}

void TimeLineHelper::CalclPos(PointerEvent& event)
{
    const RectTransform& bar = *rectTransform();
    Vector2 point;
    if (!ScreenPoints::ToLocal(bar, event.position, event.pressCamera(), point))
        return;
    float width = bar.size().x;
    // Positions beside the bar are ignored, so the marker keeps its last place.
    if (point.x < 0 || point.x > width)
        return;
    if (target)
        target->setAnchoredPosition({point.x, target->anchoredPosition().y});
    if (!text)
        return;
    // At 50 of a width of 200 the ratio is 0.25; a slider from 0 to 10 then gives "2.50".
    float ratio = width > 0 ? point.x / width : 0;
    text->setText(ToText(slider ? glm::mix(slider->minValue(), slider->maxValue(), ratio) : ratio, "0.00"));
}

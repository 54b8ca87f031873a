/*
 * Moves an element with the pointer and keeps the distance between them. A press stores that
 * distance in m_offset, a drag adds it to the mapped pointer position, and a release or the end of
 * the drag clears it.
 */
#include "client/gui/touch/XDragHelper.h"

#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/ScreenPoints.h"

using namespace XGUI;

REGISTER(XDragHelper, UIElement)
{
    c.Operation<&XDragHelper::OnPointerDown>("OnPointerDown");
    c.Operation<&XDragHelper::OnDrag>("OnDrag");
    c.Operation<&XDragHelper::OnPointerUp>("OnPointerUp");
    c.Operation<&XDragHelper::OnEndDrag>("OnEndDrag");
    c.Operation<&XDragHelper::OnPointerEnter>("OnPointerEnter");
    c.Operation<&XDragHelper::OnPointerExit>("OnPointerExit");
}

std::optional<Vector2> XDragHelper::Map(const PointerEvent& event) const
{
    const Canvas* drawnBy = canvas();
    Vector2 place;
    if (drawnBy &&
        ScreenPoints::ToLocal(*drawnBy->rectTransform(), event.position, event.pressCamera(), place))
        return place;
    return std::nullopt;
}

void XDragHelper::OnPointerDown(PointerEvent& event)
{
    if (std::optional<Vector2> place = Map(event))
        m_offset = rectTransform()->anchoredPosition() - *place;
    else
        rectTransform()->setAnchoredPosition(m_offset);
}

void XDragHelper::OnDrag(PointerEvent& event)
{
    std::optional<Vector2> place = Map(event);
    if (!place)
        return rectTransform()->setAnchoredPosition(m_offset);
    // Map has only returned a place if canvas() is not null.
    const Vector2 screen = canvas()->rootCanvas()->rectTransform()->size();
    // Limits the pointer, not the element's edges. With a width of 1920, x = 960 still moves it,
    // while 961 leaves it where it was.
    if (glm::all(glm::lessThanEqual(glm::abs(*place) * 2.0f, screen)))
        rectTransform()->setAnchoredPosition(*place + m_offset);
}

#pragma once

#include "engine/ui/EventHandlers.h"
#include "engine/ui/OneFinger.h"
#include "engine/ui/UIElement.h"

namespace XGUI
{

/// Lets the player drag an element within its canvas.
class XDragHelper : public UIElement,
                    public PointerDownHandler,
                    public PointerUpHandler,
                    public PointerEnterHandler,
                    public PointerExitHandler,
                    public DragHandler,
                    public EndDragHandler,
                    public OneFinger
{
    REGISTERED(XDragHelper)

public:
    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnPointerUp(PointerEvent&) override { m_offset = Vector2(0); }
    void OnEndDrag(PointerEvent&) override { m_offset = Vector2(0); }
    void OnPointerEnter(PointerEvent&) override {}
    void OnPointerExit(PointerEvent&) override {}

private:
    /// Position of the pointer in the canvas; empty when it cannot be determined.
    std::optional<Vector2> Map(const PointerEvent& event) const;

    Vector2 m_offset{0}; ///< from the pointer to the element
};

} // namespace XGUI

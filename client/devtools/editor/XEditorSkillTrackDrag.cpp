/*
 * Moves or resizes a bar on its parent track. OnBeginDrag notes where the bar was pressed and
 * which part that belongs to, OnDrag works out a new left edge and width in the track's space and
 * reports the part, and OnEndDrag returns to the default.
 */
#include "client/devtools/editor/XEditorSkillTrackDrag.h"

#include "engine/device/Input.h"
#include "engine/objects/Register.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/ScreenPoints.h"

using Drag = XEditorSkillTrackDrag;

REGISTER(XEditorSkillTrackDrag, UIElement)
{
    c.Field<&Drag::marginsDis>("marginsDis");
    c.Field<&Drag::minWidth>("minWidth");
    c.Callback<&Drag::onDragChange>("onDragChange");
}

void Drag::Start()
{
    if (auto* canvas = sceneObject()->GetComponentInParent<Canvas>())
        m_RootCamera = canvas->rootCanvas()->worldCamera();
}

Camera* Drag::CameraFor(const PointerEvent& event) const
{
    return m_RootCamera ? m_RootCamera.get() : event.pressCamera();
}

void Drag::OnBeginDrag(PointerEvent& event)
{
    const RectTransform& bar = *rectTransform();
    m_dragged = Whole;
    if (!ScreenPoints::ToLocal(bar, event.pressPosition, CameraFor(event), m_PressPos))
        return;
    // With a margin of 20 and a width of 100, a press up to 20 takes the left end and one from 80
    // the right end. Where the margins overlap, the left end wins.
    if (m_PressPos.x <= marginsDis)
        m_dragged = Left;
    else if (m_PressPos.x >= bar.size().x - marginsDis)
        m_dragged = Right;
}

void Drag::OnDrag(PointerEvent& event)
{
    RectTransform& bar = *rectTransform();
    const RectTransform* track = RectTransform::Of(bar.parent());
    Vector2 mouse;
    if (!track || !ScreenPoints::ToLocal(*track, Input::mousePosition(), CameraFor(event), mouse))
        return;
    const float left = bar.anchoredPosition().x, width = bar.size().x;
    float newLeft = left, newWidth = width;
    // Taking off the pressed place keeps the bar from jumping to the mouse. The outer limit wins
    // in each case: a bar wider than its track stays at 0, and minWidth counts for more than the
    // end of the track.
    if (m_dragged == Whole)
        newLeft = std::max(std::min(track->size().x - width, mouse.x - m_PressPos.x), 0.0f);
    else if (m_dragged == Right)
        newWidth = std::max(minWidth, std::min(track->size().x - left, mouse.x - left));
    else
    {
        newLeft = std::max(std::min(left + width - minWidth, mouse.x), 0.0f);
        // The right end stays where it is: with left 100 and width 200, a mouse at 150 gives left
        // 150 and width 150.
        newWidth = width - (newLeft - left);
    }
    bar.setAnchoredPosition({newLeft, bar.anchoredPosition().y});
    bar.SetSizeWithCurrentAnchors(0, newWidth);
    onDragChange.Raise(m_dragged);
}

void Drag::OnEndDrag(PointerEvent&)
{
    m_dragged = Whole;
}

void Drag::OnDestroy()
{
    onDragChange.Clear();
}

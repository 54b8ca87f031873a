/*
 * Extends a scroll view by smooth moves to a position, arrows and a slider that follow the
 * content, and drags that nested views share. ScrollToPosition only sets a target; LateUpdate then
 * brings the content closer frame by frame until EndMove. Inertia is off during such a move, and
 * originInertia keeps the value to restore. A drag that does not fit the view's own direction goes
 * to the next scroll view above, if there is one. Changes of position reach the arrows and the
 * slider through PositionChanged.
 */
#include "client/gui/touch/XScrollRect.h"

#include "client/core/EngineExtension.h"
#include "client/gui/touch/XSlider.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Layout.h"

using namespace XGUI;

REGISTER_ENUM(XScrollRect::EDirection)
{
    c.Value("Horizontal", XScrollRect::EDirection::Horizontal);
    c.Value("Vertival", XScrollRect::EDirection::Vertival);
}

REGISTER(XScrollRect, ScrollRect)
{
    c.Field<&XScrollRect::m_UpArrow>("m_UpArrow", Marks::Content);
    c.Field<&XScrollRect::m_DownArrow>("m_DownArrow", Marks::Content);
    c.Field<&XScrollRect::m_LeftArrow>("m_LeftArrow", Marks::Content);
    c.Field<&XScrollRect::m_RightArrow>("m_RightArrow", Marks::Content);
    c.Field<&XScrollRect::m_VerticalSlider>("m_VerticalSlider", Marks::Content);
    c.Field<&XScrollRect::checkScrollValid>("checkScrollValid");
    c.Field<&XScrollRect::originInertia>("originInertia", Marks::ReadWrite);
    c.Field<&XScrollRect::PostionOffes>("PostionOffes", Marks::ReadWrite);
    // Smooth scrolling of the original has switched it off.
    c.Property<[](const XScrollRect& self) { return self.m_ScrollToing ? self.originInertia : self.inertia; },
               [](XScrollRect& self, bool is) { self.inertia = is; }>("ownInertia", Marks::Content);
    c.Callback<&XScrollRect::onBeginDrag>("onBeginDrag");
    c.Callback<&XScrollRect::onEndDrag>("onEndDrag");
    c.Callback<&XScrollRect::onScrollToLeftMost>("onScrollToLeftMost");
    c.Callback<&XScrollRect::onScrollToRightMost>("onScrollToRightMost");
    c.Callback<&XScrollRect::onScrollToTopMost>("onScrollToTopMost");
    c.Callback<&XScrollRect::onScrollToBottomMost>("onScrollToBottomMost");
    c.Property<&XScrollRect::isOutOfScroll>("isOutOfScroll");
    c.Property<&XScrollRect::parent>("parent");
    c.Operation<&XScrollRect::ScrollToPosition>("ScrollToPosition");
    c.Operation<&XScrollRect::ScrollToNextPage>("ScrollToNextPage");
    c.Operation<&XScrollRect::ScrollToPrevPage>("ScrollToPrevPage");
    c.Operation<&XScrollRect::ScrollToTop>("ScrollToTop");
    c.Operation<&XScrollRect::ScrollToBottom>("ScrollToBottom");
    c.Operation<&XScrollRect::ScrollValid>("ScrollValid");
    c.Operation<&XScrollRect::VisibleArrow>("VisibleArrow");
    c.Operation<&XScrollRect::SetUpArrow>("SetUpArrow");
    c.Operation<&XScrollRect::SetDownArrow>("SetDownArrow");
    c.Operation<&XScrollRect::SetLeftArrow>("SetLeftArrow");
    c.Operation<&XScrollRect::SetRightArrow>("SetRightArrow");
    c.Operation<&XScrollRect::SetSlider>("SetSlider");
    c.Operation<&XScrollRect::InitSilder>("InitSilder");
    c.Operation<&XScrollRect::UpdateSilder>("UpdateSilder");
    c.Operation<&XScrollRect::OnBeginDrag>("OnBeginDrag");
    c.Operation<&XScrollRect::OnDrag>("OnDrag");
    c.Operation<&XScrollRect::OnEndDrag>("OnEndDrag");
    c.Operation<&XScrollRect::OnScroll>("OnScroll");
    c.Operation<&XScrollRect::SetContentAnchoredPosition>("SetContentAnchoredPosition");
}

void XScrollRect::OnCreate()
{
    if (!m_ScrollToing) // started before it was ever shown
        originInertia = m_knownInertia = inertia;
}

void XScrollRect::Start()
{
    if (onValueChanged)
        onValueChanged->AddListener(this, &XScrollRect::PositionChanged);
    VisibleArrow();
    InitSilder();
}

void XScrollRect::OnDestroy()
{
    if (onValueChanged)
        onValueChanged->RemoveAllListeners();
    onValueChanged = nullptr;
}

/// Scripts add rows, and scroll to them in the same call.
void XScrollRect::SizeContent()
{
    beforeMove.Raise();
    Layout::RebuildMarked();
}

void XScrollRect::ScrollToPosition(Vector2 position, float smoothTime)
{
    // The limits in ScrollValid depend on the content's size, so the layout has to be up to date
    // first.
    SizeContent();
    position = ScrollValid(position);
    // The sum is not finite if either coordinate is NaN or infinite, and SmoothDamp could never
    // arrive at such a target. ScrollValid may already have turned an infinite coordinate into the
    // end of the content.
    if (!std::isfinite(position.x + position.y))
        return;
    // m_knownInertia is the value this class last saw or restored, so a difference means that
    // someone else set it. If it was true and a script set inertia to false, false is what EndMove
    // will restore. During a move the comparison would be pointless, as inertia is switched off
    // then.
    if (!m_ScrollToing && inertia != m_knownInertia)
        originInertia = inertia; // changed by a script
    m_ScrollTo = position;
    m_SmoothTime = smoothTime;
    m_ScrollToing = true;
    inertia = false;
}

void XScrollRect::ScrollByPages(float pages)
{
    // Positive pages go right and down: with a viewport of 400 x 300 and the content at (0, 600),
    // one page aims at (-400, 900). With checkScrollValid, an axis on which nothing is hidden is
    // clamped back to 0.
    if (content && viewport())
        ScrollToPosition(content->anchoredPosition() + viewport()->size() * Vector2(-pages, pages), 0.1f);
}

void XScrollRect::ScrollToTop(float smoothTime)
{
    if (smoothTime != 0)
        return ScrollToPosition({0, 0}, smoothTime);
    // Otherwise Move would pull the content back towards the old target in the next frame.
    EndMove();
    setVerticalNormalizedPosition(1);
}

void XScrollRect::ScrollToBottom(float smoothTime)
{
    SizeContent();
    if (smoothTime == 0)
    {
        EndMove();
        setVerticalNormalizedPosition(0);
    }
    else if (content)
        ScrollToPosition((content->size() - viewport()->size()) * Vector2(-1, 1), smoothTime);
}

Vector2 XScrollRect::ScrollValid(Vector2 position) const
{
    if (!checkScrollValid || !content)
        return position;
    // A content of 1000 x 300 in a viewport of 400 x 500 hides (600, 0), so x may go from -600 to
    // 0 and y stays 0. Without the maximum, the hidden height would be -200, and std::clamp
    // requires that the lower limit is not above the upper one.
    Vector2 hidden = glm::max(content->size() - viewport()->size(), Vector2(0));
    return {std::clamp(position.x, -hidden.x, 0.0f), std::clamp(position.y, 0.0f, hidden.y)};
}

bool XScrollRect::isOutOfScroll() const
{
    return content && glm::any(glm::greaterThan(content->size(), rectTransform()->size()));
}

void XScrollRect::LateUpdate()
{
    Move(); // after the lists, so that a move which they start shows at once
    ScrollRect::LateUpdate();
}

void XScrollRect::Move()
{
    if (!m_ScrollToing || !content)
        return;
    m_ScrollTo = ScrollValid(m_ScrollTo); // the content may have become shorter
    // m_CVelocity carries the speed from frame to frame, so a new target during a move continues
    // smoothly. Unscaled time keeps the move independent of the game's time scale.
    Vector2 position = SmoothDamp(content->anchoredPosition(), m_ScrollTo, m_CVelocity, m_SmoothTime,
                                  static_cast<float>(Clock::unscaledDeltaTime()));
    position = ScrollValid(position); // the speed of an earlier move may carry it beyond an end
    content->setAnchoredPosition(position);
    // The move ends within 0.1 units of the target, since damping only gets closer bit by bit.
    if (glm::distance(position, m_ScrollTo) >= 0.1f)
        return;
    EndMove();
    StopMovement();
}

// Does nothing unless a move is running. Callers need not check, and an inertia set by a script in
// the meantime is not overwritten.
void XScrollRect::EndMove()
{
    if (!std::exchange(m_ScrollToing, false))
        return;
    inertia = m_knownInertia = originInertia;
    m_CVelocity = Vector2(0);
}

void XScrollRect::SetContentAnchoredPosition(Vector2 position)
{
    ScrollRect::SetContentAnchoredPosition(position);
    if (!content)
        return;
    // Read after the base class has set it, so the distance is the real one between two calls:
    // from (0, 10) to (0, 13) it is 3.
    Vector2 now = content->anchoredPosition();
    PostionOffes = glm::distance(now, std::exchange(OldTimePostion, now));
}

void XScrollRect::PositionChanged(Vector2)
{
    VisibleArrow();
    UpdateSilder();
}

void XScrollRect::VisibleArrow()
{
    // The vertical value is 1 at the top and 0 at the bottom, the horizontal one 0 at the left. At
    // y = 0.97 only the down arrow shows, at 0.5 both do. The margin of 0.05 hides an arrow
    // shortly before its end; a content that fits on an axis shows none there.
    Vector2 place = normalizedPosition();
    auto hides = [this](int axis)
    { return content && rectTransform()->size()[axis] < content->size()[axis]; };
    bool more = hides(1);
    SetDownArrow(more && place.y > 0.05f);
    SetUpArrow(more && place.y < 0.95f);
    SetSlider(more);
    more = hides(0);
    SetRightArrow(more && place.x < 0.95f);
    SetLeftArrow(more && place.x > 0.05f);
}

void XScrollRect::Show(const Ref<SceneObject>& arrow, const Action<>& told, bool shown)
{
    // Raised on each call with true, not just when the arrow appears, and also if there is no
    // arrow object.
    if (shown)
        told.Raise();
    if (arrow)
        arrow->SetActive(shown);
}

void XScrollRect::SetSlider(bool shown)
{
    EngineExtension::SetActive(m_VerticalSlider, shown);
}

void XScrollRect::InitSilder()
{
    if (!m_VerticalSlider || !m_VerticalSlider->onValueChanged)
        return;
    m_VerticalSlider->onValueChanged->AddListener(this, &XScrollRect::SliderMoved);
    UpdateSilder();
}

void XScrollRect::UpdateSilder()
{
    if (!m_VerticalSlider)
        return;
    // Marks the change as coming from the content while the slider takes the value, so that
    // SliderMoved ignores it.
    m_sliderFollows = true;
    m_VerticalSlider->setValue(verticalNormalizedPosition());
    m_sliderFollows = false;
}

void XScrollRect::SliderMoved(float value)
{
    // The slider only repeats the content's position. Setting that again would stop the momentum.
    if (!m_sliderFollows)
        setVerticalNormalizedPosition(value);
}

XScrollRect* XScrollRect::parent() const
{
    // Starts above this object, as the search would otherwise find this view itself.
    Transform* above = transform()->parent();
    return above ? above->sceneObject()->GetComponentInParent<XScrollRect>() : nullptr;
}

bool XScrollRect::HandOver(EventKind kind, PointerEvent& event)
{
    // A view that scrolls both ways counts as horizontal here. For a horizontal row in a vertical
    // list, an upward drag differs from its own direction and goes to the list; without a view
    // above, the result is false and the row handles the drag itself.
    const EDirection own = horizontal ? EDirection::Horizontal : EDirection::Vertival;
    XScrollRect* outer = m_BeginDragDirection == own ? nullptr : parent();
    // Stored before the event is passed, because the outer view may disable this one during the
    // call, and OnDisable needs it.
    m_handedOver = outer ? &event : nullptr;
    if (outer)
        EventSystem::Execute(outer->sceneObject(), kind, event);
    return outer;
}

void XScrollRect::OnDisable()
{
    // The list around may deactivate this row when the drag has moved it out of view. The drag continues there.
    const Ref<PointerEvent> drag = std::exchange(m_handedOver, nullptr);
    // Redirects the drag only while the event still names this object as the dragged one.
    if (XScrollRect* outer = drag && drag->dragged == sceneObject() ? parent() : nullptr)
        drag->dragged = outer->sceneObject();
    ScrollRect::OnDisable();
}

void XScrollRect::OnBeginDrag(PointerEvent& event)
{
    // Distance since the press. Events from scripts may only have the last movement.
    const bool isAtPress = event.position == event.pressPosition;
    const Vector2 way = glm::abs(isAtPress ? event.delta : event.position - event.pressPosition);
    // From a press at (100, 100) to (110, 160) the way is (10, 60), hence vertical; equal parts
    // count as vertical, too. The direction is kept until the next drag begins, so all its events
    // go to the same view.
    m_BeginDragDirection = way.x > way.y ? EDirection::Horizontal : EDirection::Vertival;
    if (HandOver(EventKind::BeginDrag, event))
        return;
    // The finger takes over from a smooth move, and the inertia is back before the base class
    // begins its drag.
    EndMove();
    ScrollRect::OnBeginDrag(event);
    onBeginDrag.Raise();
}

void XScrollRect::OnDrag(PointerEvent& event)
{
    if (!HandOver(EventKind::Drag, event))
        ScrollRect::OnDrag(event);
}

void XScrollRect::OnEndDrag(PointerEvent& event)
{
    if (HandOver(EventKind::EndDrag, event))
        return;
    ScrollRect::OnEndDrag(event);
    onEndDrag.Raise();
}

void XScrollRect::OnScroll(PointerEvent& event)
{
    // The nearest scroll view with the direction of the wheel, otherwise this one.
    const Vector2 turn = glm::abs(event.scrollDelta);
    auto follows = [&](const XScrollRect& view) { return turn.x > turn.y ? view.horizontal : view.vertical; };
    XScrollRect* taker = this;
    while (taker && !follows(*taker))
        taker = taker->parent();
    // The view found follows this direction itself, so its own OnScroll handles the event and does
    // not pass it on again.
    if (taker && taker != this)
        return void(EventSystem::Execute(taker->sceneObject(), EventKind::Scroll, event));
    EndMove();
    ScrollRect::OnScroll(event);
}

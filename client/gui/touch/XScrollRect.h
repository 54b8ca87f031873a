#pragma once

#include "engine/ui/ScrollRect.h"

enum class EventKind : std::uint8_t;

namespace XGUI
{

class XSlider;

/// Scroll view with smooth scrolling to a position. Can show arrows and a slider where more content is hidden. Drags
/// across its direction go to the scroll view around it. The content's position is (0, 0) at the start; x decreases
/// to the right, y increases downwards.
class XScrollRect : public ScrollRect
{
    REGISTERED(XScrollRect)

public:
    enum class EDirection : std::int32_t
    {
        Horizontal = 0,
        Vertival = 1
    };

    Action<> onBeginDrag;
    Action<> onEndDrag;
    // Called for every movement while more content is hidden on the opposite side:
    Action<> onScrollToLeftMost;   ///< more is hidden on the right
    Action<> onScrollToRightMost;  ///< more is hidden on the left
    Action<> onScrollToTopMost;    ///< more is hidden below
    Action<> onScrollToBottomMost; ///< more is hidden above
    Action<> beforeMove;       ///< called when the size of the content is needed, so that it can be laid out
    bool originInertia = true; ///< value of `inertia` after smooth scrolling
    bool checkScrollValid = true; ///< whether smooth scrolling stays within the content
    float PostionOffes = 0;       ///< distance of the last movement by a drag or momentum

    /// Scrolls smoothly to a position of the content: half the way in `smoothTime` seconds of real time. Drags cancel it.
    void ScrollToPosition(Vector2 position, float smoothTime);
    void ScrollToNextPage() { ScrollByPages(1); }
    void ScrollToPrevPage() { ScrollByPages(-1); }
    /// Scrolls to the top; with 0 seconds, at once.
    void ScrollToTop(float smoothTime);
    /// Scrolls to the bottom; with 0 seconds, at once.
    void ScrollToBottom(float smoothTime);

    /// Nearest position that shows nothing beyond the ends of the content.
    Vector2 ScrollValid(Vector2 position) const;
    /// Whether the content is larger than the view.
    bool isOutOfScroll() const;
    /// Scroll view around this one.
    XScrollRect* parent() const;

    void VisibleArrow();
    void SetUpArrow(bool shown) { Show(m_UpArrow, onScrollToBottomMost, shown); }
    void SetDownArrow(bool shown) { Show(m_DownArrow, onScrollToTopMost, shown); }
    void SetLeftArrow(bool shown) { Show(m_LeftArrow, onScrollToRightMost, shown); }
    void SetRightArrow(bool shown) { Show(m_RightArrow, onScrollToLeftMost, shown); }
    void SetSlider(bool shown);
    void InitSilder();
    void UpdateSilder();

    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnScroll(PointerEvent& event) override;
    void SetContentAnchoredPosition(Vector2 position) override;

protected:
    void OnCreate() override;
    void Start() override;
    void LateUpdate() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    static void Show(const Ref<SceneObject>& arrow, const Action<>& told, bool shown);
    void SizeContent();
    void ScrollByPages(float pages);
    /// Scrolls smoothly by one frame.
    void Move();
    void EndMove();
    void PositionChanged(Vector2 position);
    void SliderMoved(float value);
    /// Passes a drag across this view's direction to the scroll view around it. False when it is not passed.
    bool HandOver(EventKind kind, PointerEvent& event);

    bool m_knownInertia = true; ///< last value outside of smooth scrolling
    bool m_ScrollToing = false;
    float m_SmoothTime = 0.1f;
    Vector2 m_ScrollTo{0};
    Vector2 m_CVelocity{0}; ///< speed of smooth scrolling
    Vector2 OldTimePostion{0};
    EDirection m_BeginDragDirection = EDirection::Horizontal; ///< direction of the last drag
    Ref<PointerEvent> m_handedOver; ///< last drag that was passed to the view around this one
    bool m_sliderFollows = false;

    Ref<SceneObject> m_UpArrow, m_DownArrow, m_LeftArrow, m_RightArrow;
    Ref<XSlider> m_VerticalSlider;
};

} // namespace XGUI

ENUMERATION(XGUI::XScrollRect::EDirection)

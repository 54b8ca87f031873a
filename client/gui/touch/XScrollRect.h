#pragma once

#include "engine/ui/ScrollRect.h"

enum class EventKind : std::uint8_t;

namespace XGUI
{

class XSlider;

/// A scroll view that can also move its content smoothly to a place, that shows arrows and a slider where more lies
/// hidden, and that leaves drags across its own direction to the scroll view around it. The upper left corner of its
/// content is (0, 0); scrolling down or left raises the content's position.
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
    // Each is called at every change of the position while its arrow shows. The names are those of the far ends.
    Action<> onScrollToLeftMost;   ///< more lies to the right
    Action<> onScrollToRightMost;  ///< more lies to the left
    Action<> onScrollToTopMost;    ///< more lies below
    Action<> onScrollToBottomMost; ///< more lies above
    Action<> beforeMove;           ///< for those who lay out the content: it needs its size now
    bool originInertia = true;     ///< what `inertia` is again after a smooth move
    bool checkScrollValid = true;  ///< smooth moves end within the content
    float PostionOffes = 0;        ///< how far the last drag or glide step moved the content

    // Smooth moves, in real time. The time is about what they take. A drag ends them.

    void ScrollToPosition(Vector2 position, float smoothTime);
    void ScrollToNextPage() { ScrollByPages(1); }
    void ScrollToPrevPage() { ScrollByPages(-1); }
    // Without a time they jump, and leave the horizontal position alone.
    void ScrollToTop(float smoothTime);
    void ScrollToBottom(float smoothTime);

    /// The nearest position that shows nothing beyond the content's ends.
    Vector2 ScrollValid(Vector2 position) const;
    bool isOutOfScroll() const;
    /// The scroll view around this one.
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
    void Update() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    static void Show(const Ref<SceneObject>& arrow, const Action<>& told, bool shown);
    void ScrollByPages(float pages);
    void EndMove();
    void PositionChanged(Vector2 position);
    void SliderMoved(float value);
    /// Hands an event to the scroll view around this one when the drag runs across this one's direction.
    bool HandOver(EventKind kind, PointerEvent& event);

    bool m_knownInertia = true; ///< when last at rest
    bool m_ScrollToing = false;
    float m_SmoothTime = 0.1f;
    Vector2 m_ScrollTo{0};
    Vector2 m_CVelocity{0}; ///< goes on from one smooth move to the next
    Vector2 OldTimePostion{0};
    EDirection m_BeginDragDirection = EDirection::Horizontal; ///< of the last drag
    Ref<PointerEvent> m_handedOver; ///< the last drag, when it went to the view around
    bool m_sliderFollows = false;

    Ref<SceneObject> m_UpArrow, m_DownArrow, m_LeftArrow, m_RightArrow;
    Ref<XSlider> m_VerticalSlider;
};

} // namespace XGUI

ENUMERATION(XGUI::XScrollRect::EDirection)

#pragma once

#include "engine/objects/Event.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/OneFinger.h"
#include "engine/ui/UIElement.h"

/// Scroll view: moves its content by drags, the mouse wheel and momentum.
class ScrollRect : public UIElement,
                   public PotentialDragHandler,
                   public BeginDragHandler,
                   public DragHandler,
                   public EndDragHandler,
                   public ScrollHandler,
                   public OneFinger
{
    REGISTERED(ScrollRect)

public:
    enum class MovementType : std::uint8_t
    {
        Unrestricted,
        Elastic, ///< can be dragged beyond its ends and springs back
        Clamped
    };

    Ref<RectTransform> content;
    /// Rectangle that shows the content; its own by default.
    RectTransform* viewport() const { return m_viewport ? m_viewport.get() : rectTransform(); }
    void setViewport(Ref<RectTransform> viewport) { m_viewport = std::move(viewport); }
    bool horizontal = true;
    bool vertical = true;
    MovementType movementType = MovementType::Elastic;
    float elasticity = 0.1f; ///< duration of springing back, in seconds
    bool inertia = true;
    float decelerationRate = 0.135f; ///< fraction of the speed left after a second
    float scrollSensitivity = 30;    ///< in units per step of the wheel
    Vector2 velocity{0};             ///< in units per second

    /// 0 at the left or lower end, 1 at the right or upper one. Setting it moves the content at once.
    Vector2 normalizedPosition() const
    {
        return {horizontalNormalizedPosition(), verticalNormalizedPosition()};
    }
    void setNormalizedPosition(Vector2 position);
    float horizontalNormalizedPosition() const { return NormalizedPosition(0); }
    void setHorizontalNormalizedPosition(float position) { SetNormalizedPosition(0, position); }
    float verticalNormalizedPosition() const { return NormalizedPosition(1); }
    void setVerticalNormalizedPosition(float position) { SetNormalizedPosition(1, position); }
    void StopMovement() { velocity = Vector2(0); }

    /// Raised in LateUpdate whenever content or view have moved or changed their size, for any reason.
    Ref<Event<Vector2 /*position*/>> onValueChanged = New<Event<Vector2>>();

    void OnPotentialDrag(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void OnScroll(PointerEvent& event) override;

    /// Called for every movement by the scroll view itself.
    virtual void SetContentAnchoredPosition(Vector2 position);

protected:
    void OnDisable() override;
    void LateUpdate() override;

private:
    struct Range
    {
        float low, high;
        float size() const { return high - low; }
    };
    /// Range of the view along one axis. Content smaller than the view is treated as equally large.
    Range ViewRange(int axis) const;
    Range ContentRange(int axis) const;
    /// Distance of the content's edges from their ends, after a movement.
    Vector2 OffsetAfter(Vector2 movement) const;
    float NormalizedPosition(int axis) const;
    void SetNormalizedPosition(int axis, float position);
    void Glide(float deltaTime);
    void MeasureVelocity();
    void ShowContent();

    Ref<RectTransform> m_viewport;
    bool m_dragging = false;
    Vector2 m_dragStart{0};    ///< of the pointer, in the view
    Vector2 m_contentStart{0}; ///< of the content then
    Vector2 m_draggedTo{0};    ///< where the content was put last
    Vector2 m_dragged{0};      ///< how far since the velocity was measured
    double m_measureTime = 0;  ///< when that was
    Vector2 m_lastPosition{0};
    Vector2 m_lastContentSize{0};
    Vector2 m_lastViewSize{0};
    bool m_hasLast = false;
};

ENUMERATION(ScrollRect::MovementType)

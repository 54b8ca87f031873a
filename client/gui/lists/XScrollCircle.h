#pragma once

#include "engine/objects/Event.h"
#include "engine/ui/EventHandlers.h"
#include "engine/ui/OneFinger.h"
#include "engine/ui/UIElement.h"

namespace XGUI
{

class VirtualList;

/// Places the items of a list on an ellipse that rotates with horizontal drags. It stops with an item in front, or
/// keeps rotating for a while. Angles are in radians.
class XScrollCircle : public UIElement,
                      public PotentialDragHandler,
                      public BeginDragHandler,
                      public DragHandler,
                      public EndDragHandler,
                      public OneFinger
{
    REGISTERED(XScrollCircle)

public:
    static constexpr float c_2PI = 6.2831855f;

    Ref<VirtualList> m_ListView;
    bool m_Limited = true; ///< for use by scripts; the limits always apply
    float m_MaxLimitedRadian = 6.2657323f;
    float m_MinLimitedRadian = 0.8975979f;
    bool m_Continuous = false; ///< can stop between items
    bool m_Inertia = false;    ///< keeps rotating after a drag
    float m_Restitution = 0;   ///< fraction of the way to the next item from which it goes on to that one
    float m_RadianDeceleration = 0.08726646f; ///< fraction of the speed left after a second

    float horizontalAxisLength() const { return m_HorizontalAxisLength; }
    void setHorizontalAxisLength(float length);
    float verticalAxisLength() const { return m_VerticalAxisLength; }
    void setVerticalAxisLength(float length);
    float startRadian = 3.1415927f; ///< position of the first item at angle 0; 0 is the top
    float radian() const { return m_Radian; }
    /// Sets the angle. The items follow with the next movement or `Calculate`.
    void setRadian(float radian);
    Event<float /*radians*/>* onRadianChanged() const { return m_OnRadianChanged; }

    /// Places the items.
    void Calculate();
    /// Rotates to an angle, the short way if the limits allow it.
    void ScrollTo(float target);

    void OnPotentialDrag(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;

protected:
    void OnDisable() override;
    void LateUpdate() override;
    void OnDestroy() override;

private:
    float Limited(float radian) const;
    /// The same angle, increased by a full turn if that is closer to the limits.
    float NearLimits(float radian) const;
    /// Signed way to an angle, within the limits if it is.
    float WayTo(float target) const;
    void Turn(float radian);
    void MeasureSpeed(float seconds);
    void TurnOn(float seconds);
    void TurnToTarget(float seconds);
    bool ToLocal(const PointerEvent& event, float& x) const;

    float m_HorizontalAxisLength = 720;
    float m_VerticalAxisLength = 220;
    float m_Radian = 0;
    float m_PreviousRadian = 0;          ///< in the last frame
    float m_RadianVelocity = 0;          ///< per second
    std::optional<float> m_TargetRadian; ///< while it rotates by itself
    bool m_Dragging = false;
    float m_PointerStartLocalCursor = 0; ///< horizontal, in the rectangle
    float m_StartDragRadian = 0;
    Ref<Event<float>> m_OnRadianChanged = New<Event<float>>();
};

} // namespace XGUI

/*
 * Declares a pressable control that holds a number between two limits and follows a pointer along
 * one axis. Setters and pointer handlers lead to the private Set, which limits the value, and
 * Show, which places the fill and the handle. The direction is read through axis() and reversed(),
 * so the rest of the code needs no case for each of the four.
 */
#pragma once

#include "engine/objects/Event.h"
#include "engine/ui/OneFinger.h"
#include "engine/ui/Selectable.h"

/// Slider: selects a number by dragging a handle.
class Slider : public Selectable, public PotentialDragHandler, public DragHandler, public OneFinger
{
    REGISTERED(Slider)

public:
    // axis() compares these by order: both vertical directions must stay behind the horizontal
    // ones.
    enum class Direction : std::uint8_t
    {
        LeftToRight,
        RightToLeft,
        BottomToTop,
        TopToBottom
    };

    float value() const { return m_value; }
    /// Notifies the listeners if the value changes.
    void setValue(float value) { Set(value, true); }
    // The value is still limited, rounded if asked for, and shown.
    void SetValueWithoutNotify(float value) { Set(value, false); }
    float normalizedValue() const;
    void setNormalizedValue(float share);
    float minValue() const { return m_minValue; }
    void setMinValue(float value);
    float maxValue() const { return m_maxValue; }
    void setMaxValue(float value);
    bool wholeNumbers() const { return m_wholeNumbers; }
    void setWholeNumbers(bool whole);
    Direction direction() const { return m_direction; }
    void setDirection(Direction direction);

    /// Rectangles that follow the value inside their parents.
    RectTransform* fillRect() const { return m_fillRect; }
    void setFillRect(Ref<RectTransform> rect);
    RectTransform* handleRect() const { return m_handleRect; }
    void setHandleRect(Ref<RectTransform> rect);

    // May be set to null; Set checks it before the call.
    Ref<Event<float /*value*/>> onValueChanged = New<Event<float>>();

    void OnPointerDown(PointerEvent& event) override;
    void OnPotentialDrag(PointerEvent&) override {}
    void OnDrag(PointerEvent& event) override;

protected:
    void OnEnable() override;

private:
    // The comparison gives 0 or 1, used as the index of x or y in a Vector2.
    int axis() const { return m_direction >= Direction::BottomToTop; }
    bool reversed() const
    {
        return m_direction == Direction::RightToLeft || m_direction == Direction::TopToBottom;
    }
    void Set(float value, bool notify);
    void Show();
    void Follow(const PointerEvent& event);

    float m_value = 0;
    float m_minValue = 0;
    float m_maxValue = 1;
    bool m_wholeNumbers = false;
    Direction m_direction = Direction::LeftToRight;
    Ref<RectTransform> m_fillRect;
    Ref<RectTransform> m_handleRect;
    // Zero after a press beside the handle, whose pivot then goes to the pointer itself.
    Vector2 m_grip{0}; ///< from the handle's pivot to the point where it was pressed
};

ENUMERATION(Slider::Direction)

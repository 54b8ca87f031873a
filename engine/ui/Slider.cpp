/*
 * Keeps a number within limits, shows it by moving anchors and changes it by pointer. Presses and
 * drags go through Follow, which turns a position into a share of the track, and on to Set, where
 * every change of the value ends. Set limits and stores the value, calls Show and then tells the
 * listeners. Show reads only the stored state, so setters that change the limits or the look can
 * call it at any time.
 */
#include "engine/ui/Slider.h"

#include "engine/objects/Register.h"
#include "engine/ui/ScreenPoints.h"

REGISTER_ENUM(Slider::Direction)
{
    c.Value("LeftToRight", Slider::Direction::LeftToRight);
    c.Value("RightToLeft", Slider::Direction::RightToLeft);
    c.Value("BottomToTop", Slider::Direction::BottomToTop);
    c.Value("TopToBottom", Slider::Direction::TopToBottom);
}

REGISTER(Slider, Selectable)
{
    c.Field<&Slider::m_minValue>("minValue", Marks::Content);
    c.Field<&Slider::m_maxValue>("maxValue", Marks::Content);
    c.Field<&Slider::m_wholeNumbers>("wholeNumbers", Marks::Content);
    c.Field<&Slider::m_value>("value", Marks::Content);
    c.Field<&Slider::m_direction>("direction", Marks::Content);
    c.Field<&Slider::m_fillRect>("fillRect", Marks::Content);
    c.Field<&Slider::m_handleRect>("handleRect", Marks::Content);
    c.Property<&Slider::value, &Slider::setValue>("value");
    c.Property<&Slider::normalizedValue, &Slider::setNormalizedValue>("normalizedValue");
    c.Property<&Slider::minValue, &Slider::setMinValue>("minValue");
    c.Property<&Slider::maxValue, &Slider::setMaxValue>("maxValue");
    c.Property<&Slider::wholeNumbers, &Slider::setWholeNumbers>("wholeNumbers");
    c.Property<&Slider::direction, &Slider::setDirection>("direction");
    c.Property<&Slider::fillRect, &Slider::setFillRect>("fillRect");
    c.Property<&Slider::handleRect, &Slider::setHandleRect>("handleRect");
    c.Field<&Slider::onValueChanged>("onValueChanged");
    c.Operation<&Slider::SetValueWithoutNotify>("SetValueWithoutNotify");
}

float Slider::normalizedValue() const
{
    // Equal limits give 0 instead of a division by zero. Limits in falling order work too: 7
    // between 10 and 0 gives -3 / -10 = 0.3.
    return m_maxValue == m_minValue ? 0 : Clamp01((m_value - m_minValue) / (m_maxValue - m_minValue));
}

void Slider::setNormalizedValue(float share)
{
    setValue(Lerp(m_minValue, m_maxValue, share));
}

void Slider::Set(float value, bool notify)
{
    // std::clamp needs its bounds in order, and the minimum may be set above the maximum.
    value = std::clamp(value, std::min(m_minValue, m_maxValue), std::max(m_minValue, m_maxValue));
    if (m_wholeNumbers)
        value = std::round(value);
    // NaN passes through the clamp and is dropped here before it is stored. An unchanged value
    // ends here too, without a redraw or a notification.
    if (std::isnan(value) || std::exchange(m_value, value) == value)
        return;
    Show();
    if (notify && onValueChanged)
        onValueChanged->Invoke(value);
}

void Slider::setMinValue(float value)
{
    m_minValue = value;
    Set(m_value, true);
    // Set skips the redraw if the value stays the same, but its share has moved: 5 in 0 to 10 is
    // at 0.5, and in 4 to 10 at 1/6.
    Show();
}

void Slider::setMaxValue(float value)
{
    m_maxValue = value;
    Set(m_value, true);
    Show();
}

void Slider::setWholeNumbers(bool whole)
{
    m_wholeNumbers = whole;
    Set(m_value, true);
}

void Slider::setDirection(Direction direction)
{
    m_direction = direction;
    Show();
}

void Slider::setFillRect(Ref<RectTransform> rect)
{
    m_fillRect = std::move(rect);
    Show();
}

void Slider::setHandleRect(Ref<RectTransform> rect)
{
    m_handleRect = std::move(rect);
    Show();
}

void Slider::OnEnable()
{
    Selectable::OnEnable();
    // The registered fields can be filled without the setters, so the value is brought within its
    // limits here, without telling the listeners.
    Set(m_value, false);
    Show();
}

void Slider::Show()
{
    float share = reversed() ? 1 - normalizedValue() : normalizedValue();
    if (m_fillRect)
    {
        auto* image = m_fillRect->sceneObject()->GetComponent<Image>();
        // A filled image gets the share without the reversal; its anchors stay as they are.
        if (image && image->type() == Image::Type::Filled)
            image->setFillAmount(normalizedValue());
        else
        {
            // The fill grows from the end where the value is lowest. Right to left at 0.3, share
            // is 0.7 and the fill spans 0.7 to 1.
            Vector2 low(0), high(1);
            (reversed() ? low : high)[axis()] = share;
            m_fillRect->setAnchorMin(low);
            m_fillRect->setAnchorMax(high);
        }
    }
    if (m_handleRect)
    {
        Vector2 low(0), high(1);
        low[axis()] = high[axis()] = share;
        m_handleRect->setAnchorMin(low);
        m_handleRect->setAnchorMax(high);
    }
}

void Slider::OnPointerDown(PointerEvent& event)
{
    Selectable::OnPointerDown(event);
    if (!Takes(event))
        return;
    // A grip left from an earlier press would shift the jump in Follow.
    m_grip = Vector2(0);
    Vector2 local;
    // Pressed on the handle, the value stays until a drag, and the grip keeps the same point of
    // the handle under the finger.
    if (m_handleRect && ScreenPoints::ToLocal(*m_handleRect, event.position, event.pressCamera(), local) &&
        m_handleRect->rect().Contains(local))
        m_grip = local;
    else
        Follow(event); // beside the handle it jumps there
}

void Slider::OnDrag(PointerEvent& event)
{
    if (Takes(event))
        Follow(event);
}

void Slider::Follow(const PointerEvent& event)
{
    const RectTransform* moved = m_handleRect ? m_handleRect.get() : m_fillRect.get();
    const RectTransform* room = moved ? RectTransform::Of(moved->parent()) : nullptr;
    Vector2 local;
    if (!room || room->size()[axis()] <= 0 ||
        !ScreenPoints::ToLocal(*room, event.position, event.pressCamera(), local))
        return;
    // With a track 200 wide that starts at -100, a point at 30 and a grip of 10 give (30 - 10 +
    // 100) / 200 = 0.6; reversed, that is 0.4.
    float share = Clamp01((local - m_grip - room->rect().min())[axis()] / room->size()[axis()]);
    setNormalizedValue(reversed() ? 1 - share : share);
}

/*
 * Rotates a wheel of eight slots and tells scripts which slot it is at. A drag goes from OnDrag
 * through Follow to TurnWith, and its end goes through onClicks, which spins to the nearest slot
 * and then calls Settle. A tap goes through btnTween to SpinBy. Both kinds of spin share m_spin,
 * so a new one replaces the old one, while turnUpdate reports the progress in each frame with the
 * last _direction.
 */
#include "client/gui/lists/XSlipTurn.h"

#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"
#include "engine/ui/Button.h"
#include "engine/ui/PointerEvent.h"
#include "engine/ui/ScreenPoints.h"

REGISTER(XSlipTurn, UIElement)
{
    using T = XSlipTurn;
    c.Field<&T::pointIndex>("pointIndex", Marks::ReadWrite);
    c.Field<&T::_turn>("_turn");
    c.Field<&T::cell1>("cell1");
    c.Field<&T::cell2>("cell2");
    c.Field<&T::cell3>("cell3");
    c.Field<&T::cell4>("cell4");
    c.Field<&T::cell5>("cell5");
    c.Field<&T::cell6>("cell6");
    c.Field<&T::cell7>("cell7");
    c.Field<&T::cell8>("cell8");
    c.Field<&T::UpValue>("UpValue");
    c.Field<&T::maxValue>("maxValue");
    c.Callback<&T::onEndTurn>("onEndTurn");
    c.Callback<&T::onMiddleIndex>("onMiddleIndex");
    c.Operation<&T::GetIndex>("GetIndex");
    c.Operation<&T::onClicks>("onClicks");
    c.Operation<&T::btnTween>("btnTween");
    c.Operation<&T::turnUpdate>("turnUpdate");
    c.Operation<&T::OnBeginDrag>("OnBeginDrag");
    c.Operation<&T::OnDrag>("OnDrag");
    c.Operation<&T::OnEndDrag>("OnEndDrag");
}

static constexpr float c_slot = 45; ///< degrees

void XSlipTurn::Start()
{
    std::int32_t number = 0;
    for (const Ref<Transform>& cell : {cell1, cell2, cell3, cell4, cell5, cell6, cell7, cell8})
    {
        // Counted for missing cells too, so that the others keep their numbers.
        ++number;
        auto* button = cell ? cell->GetComponent<Button>() : nullptr;
        if (button && button->onClick)
            button->onClick->AddListener(
                [self = Ref(this), number]
                {
                    if (self)
                        self->btnTween(number);
                });
    }
}

float XSlipTurn::WheelAngle() const
{
    // Rounded, since the limits between slots are at half degrees and rotations are not exact.
    const float angle = _turn ? std::round(_turn->eulerAngles().z * 1000) / 1000 : 0;
    // Rounding can turn 359.9996 into 360, which is the same as 0.
    return angle < 360 ? angle : 0;
}

std::int32_t XSlipTurn::GetIndex()
{
    // The half makes 22.5 degrees the first angle of slot 1. At 340 degrees the sum is 8.05, which
    // the remainder turns into slot 0.
    pointIndex = static_cast<std::int32_t>(WheelAngle() / c_slot + 0.5f) % 8;
    return pointIndex;
}

void XSlipTurn::turnUpdate()
{
    // _angles only changes with a report, so slow rotation adds up: after 40, an angle of 45 is
    // silent and 46 is reported.
    const auto angle = static_cast<std::int32_t>(WheelAngle());
    if (std::abs(angle - _angles) < 6)
        return;
    onEndTurn(GetIndex(), _direction);
    _angles = angle;
}

// Callers check `_turn` first, since it is dereferenced here.
Tween& XSlipTurn::SpinTo(float angle, float seconds)
{
    if (m_spin)
        m_spin->Kill();
    m_spinEnd = angle;
    m_spin = Tweens::Angle(*_turn, 2, angle, seconds);
    m_spin->unscaled = true;
    return *m_spin;
}

void XSlipTurn::onClicks()
{
    if (!_turn)
        return;
    // Not reduced to a full turn: 350 degrees leads to 360, ten degrees further in 0.3 seconds,
    // and not back to 0.
    const float slot = std::floor(WheelAngle() / c_slot + 0.5f) * c_slot;
    SpinTo(slot, std::abs(slot - WheelAngle()) * 0.03f).onComplete.Add(this, &XSlipTurn::Settle);
}

void XSlipTurn::Settle()
{
    if (!onEndTurn)
        return;
    const std::int32_t slot = GetIndex();
    onEndTurn(slot, _direction);
    // The middle cell is three after the slot, wrapped to 1 to 8: slot 5 gives 8, slot 6 gives 1.
    onMiddleIndex(slot + 3 < 9 ? slot + 3 : slot - 5);
}

void XSlipTurn::btnTween(std::int32_t index)
{
    // Scripts hear of the tapped cell even if the wheel then stays where it is. At slot 0 the
    // middle cell is 3: a tap on it gives a difference of 2 and no spin, cell 4 gives 3 and one
    // slot, cell 5 gives 4 and two slots.
    onMiddleIndex(index);
    // The middle is two cells further. Cells before it show earlier data, cells after it later data.
    switch (std::abs(std::int64_t(GetIndex()) + 1 - index))
    {
    case 0:
        // SpinBy refuses to go back from 1, so 2 leaves only one slot.
        return SpinBy(UpValue == 2 ? -1 : -2);
    case 1:
    case 7:
        return SpinBy(-1);
    case 3:
    case 5:
        return SpinBy(1);
    case 4:
        // With a maxValue of 12, hasMore holds at 7 but not at 8, so 7 leaves only one slot.
        return SpinBy(maxValue == UpValue + 5 ? 1 : 2);
    }
}

void XSlipTurn::SpinBy(std::int32_t slots)
{
    if (!_turn || !(slots > 0 ? hasMore() : UpValue != 1))
        return;
    _direction = slots > 0 ? 1 : -1;
    // A second tap continues from the target of the first one, so that the wheel stops at a slot.
    const float from = m_spin && m_spin->running() ? m_spinEnd : WheelAngle();
    // A tap at 45 degrees aims for 90, and another one during that spin for 135.
    SpinTo(from + c_slot * static_cast<float>(slots), 0.25f * static_cast<float>(std::abs(slots)));
}

void XSlipTurn::OnBeginDrag(PointerEvent& event)
{
    _input = event.position.y;
    // Lets turnUpdate count its six degrees from the start of the drag.
    _angles = static_cast<std::int32_t>(WheelAngle());
    _direction = 0;
}

void XSlipTurn::OnDrag(PointerEvent& event)
{
    // In small steps, even for long frames, so that scripts are notified of each slot.
    constexpr float c_pixels = 10, c_max = 1000;
    const Vector2 end = event.position, way = event.delta;
    // A movement of 35 pixels becomes 4 steps of 8.75. The minimum of 1 avoids a division by zero
    // when the pointer has not moved.
    const float steps = std::clamp(std::ceil(glm::length(way) / c_pixels), 1.0f, c_max);
    event.delta = way / steps;
    for (float left = steps - 1; left >= 0; --left)
    {
        event.position = end - event.delta * left;
        if (!Follow(event))
            break;
    }
    // The event belongs to the caller, so it gets its own values back.
    event.position = end;
    event.delta = way;
}

bool XSlipTurn::Follow(const PointerEvent& event)
{
    // Upward movement leads to later data, downward movement to earlier data. Beyond 150 pixels,
    // or at either end of the data, the wheel settles.
    const float way = event.position.y - _input;
    if (std::abs(way) > 150 || (way > 0 && !hasMore()) || (way < 0 && UpValue <= 1))
    {
        onClicks();
        return false;
    }
    if (way != 0)
        TurnWith(event, way > 0 ? 1 : -1);
    return true;
}

void XSlipTurn::TurnWith(const PointerEvent& event, std::int32_t direction)
{
    if (!_turn)
        return;
    // Read before the rotation, so onEndTurn gets the slot that this step started from.
    const std::int32_t slot = GetIndex();
    if (m_spin)
        m_spin->Kill(); // it would rotate the wheel back
    const Vector2 arm =
        ScreenPoints::FromWorld(transform()->position(), event.pressCamera()) - event.position;
    // The first vector points from the previous pointer position to the center, the second from
    // the current one. The step is applied twice, so 5 degrees of pointer movement around the
    // center turn the wheel by 10.
    const Quaternion step = FromToRotation({arm + event.delta, 0}, {arm, 0});
    _turn->setRotation(step * step * _turn->rotation());
    _direction = direction;
    onEndTurn(slot, direction);
}

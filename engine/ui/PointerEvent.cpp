/*
 * Registers the pointer types under their names and writes a hit as text. The fields registered
 * here are those that describe the pointer and its targets, while the two cameras are properties
 * without a setter, since they are derived from `hit` and `pressHit`.
 */
#include "engine/ui/PointerEvent.h"

#include "engine/io/Text.h"
#include "engine/objects/Register.h"

REGISTER_ENUM(PointerEvent::Button)
{
    c.Value("Left", PointerEvent::Left);
    c.Value("Right", PointerEvent::Right);
    c.Value("Middle", PointerEvent::Middle);
}

REGISTER(PointerHit)
{
    c.Field<&PointerHit::object>("object");
    c.Field<&PointerHit::camera>("camera");
    c.Field<&PointerHit::sortingOrder>("sortingOrder");
    c.Operation<&PointerHit::ToString>("ToString");
}

REGISTER(PointerEvent, Counted)
{
    c.Field<&PointerEvent::pointerId>("pointerId");
    c.Field<&PointerEvent::button>("button");
    c.Field<&PointerEvent::position>("position");
    c.Field<&PointerEvent::delta>("delta");
    c.Field<&PointerEvent::pressPosition>("pressPosition");
    c.Field<&PointerEvent::scrollDelta>("scrollDelta");
    c.Field<&PointerEvent::dragging>("dragging");
    c.Field<&PointerEvent::clickCount>("clickCount");
    c.Field<&PointerEvent::hit>("hit");
    c.Field<&PointerEvent::pressHit>("pressHit");
    c.Field<&PointerEvent::entered>("entered");
    c.Field<&PointerEvent::pressed>("pressed");
    c.Field<&PointerEvent::dragged>("dragged");
    c.Property<&PointerEvent::enterCamera>("enterCamera");
    c.Property<&PointerEvent::pressCamera>("pressCamera");
}

std::string PointerHit::ToString() const
{
    // A hit without an object is valid and leaves the name empty; an object named Play with
    // sorting order 3 gives "Play (order 3)".
    return Format("{0} (order {1})", object ? object->name() : std::string(), sortingOrder);
}

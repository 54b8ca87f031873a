#include "client/scene/camera/MultipleFingerScaleTouch.h"

#include "engine/device/Input.h"
#include "engine/objects/Register.h"
#include "engine/ui/EventSystem.h"

REGISTER(MultipleFingerScaleTouch, Component)
{
    c.Field<&MultipleFingerScaleTouch::factor>("factor");
    c.Callback<&MultipleFingerScaleTouch::onPinch>("onPinch");
    c.Field<&MultipleFingerScaleTouch::oldTouch1>("oldTouch1", Marks::ReadWrite);
    c.Field<&MultipleFingerScaleTouch::oldTouch2>("oldTouch2", Marks::ReadWrite);
}

static bool IsOverInterface(int pointerId)
{
    const EventSystem* events = EventSystem::current();
    return events && events->IsPointerOver(pointerId);
}

void MultipleFingerScaleTouch::Update()
{
    if (const float wheel = Input::GetAxis("Mouse ScrollWheel"); wheel != 0)
        return IsOverInterface(-1) ? void() : onPinch.Raise(wheel < 0 ? -1.0f : 1.0f);
    if (Input::touchCount() != 2)
        return;
    const Touch first = Input::GetTouch(0), second = Input::GetTouch(1);
    // Of three fingers that were down, one may have gone.
    const bool isNew = second.phase == TouchPhase::Began || first.fingerId != oldTouch1.fingerId ||
                       second.fingerId != oldTouch2.fingerId;
    if (!isNew && (IsOverInterface(first.fingerId) || IsOverInterface(second.fingerId)))
        return;
    const float before = glm::distance(oldTouch1.position, oldTouch2.position);
    oldTouch1 = first;
    oldTouch2 = second;
    if (!isNew)
        onPinch.Raise((glm::distance(first.position, second.position) - before) * factor);
}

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
    std::vector<Touch> fingers;
    std::ranges::copy_if(Input::touches(), std::back_inserter(fingers),
                         [](const Touch& touch) { return !IsOverInterface(touch.fingerId); });
    const bool wasPinching = std::exchange(m_isPinching, fingers.size() == 2);
    if (!m_isPinching)
        return;
    const Touch first = fingers[0], second = fingers[1];
    // Of three fingers that were down, one may have gone. A number may come again at once.
    const bool isNew = !wasPinching || first.phase == TouchPhase::Began ||
                       second.phase == TouchPhase::Began || first.fingerId != oldTouch1.fingerId ||
                       second.fingerId != oldTouch2.fingerId;
    const float before = glm::distance(oldTouch1.position, oldTouch2.position);
    oldTouch1 = first;
    oldTouch2 = second;
    if (!isNew)
        onPinch.Raise((glm::distance(first.position, second.position) - before) * factor);
}

/*
 * Tracks up to two touching fingers and reports how much their distance changes. A press fills a
 * free entry, a release frees it, and drags update the stored positions that the next change is
 * measured from.
 */
#include "client/gui/touch/XTouchPinch.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XTouchPinch, Component)
{
    c.Field<&XTouchPinch::deltaDisnatnce>("deltaDisnatnce");
    c.Callback<&XTouchPinch::onPinch>("onPinch");
    c.Operation<&XTouchPinch::OnDrag>("OnDrag");
    c.Operation<&XTouchPinch::OnPointerDown>("OnPointerDown");
    c.Operation<&XTouchPinch::OnPointerUp>("OnPointerUp");
    c.Operation<&XTouchPinch::OnScroll>("OnScroll");
}

XTouchPinch::Finger* XTouchPinch::Find(int pointerId)
{
    auto at = std::find_if(m_fingers.begin(), m_fingers.end(),
                           [&](const Finger& finger) { return finger.id == pointerId; });
    return at == m_fingers.end() ? nullptr : &*at;
}

void XTouchPinch::OnPointerDown(PointerEvent& event)
{
    if (event.pointerId < 0) // a mouse button
        return;
    // With both entries taken, a third finger finds no free one and is ignored, as are its later
    // drags.
    if (Finger* finger = Find(c_free))
        *finger = {event.pointerId, event.position};
}

void XTouchPinch::OnPointerUp(PointerEvent& event)
{
    if (Finger* finger = Find(event.pointerId))
        *finger = {};
}

void XTouchPinch::OnDrag(PointerEvent& event)
{
    Finger* moved = Find(event.pointerId);
    if (!moved)
        return;
    // The position is still stored, so that the distance is right once a second finger comes down.
    if (Find(c_free)) // only one finger
    {
        moved->position = event.position;
        return;
    }
    auto apart = [this] { return glm::distance(m_fingers[0].position, m_fingers[1].position); };
    // Must be measured before the new position is stored. If the fingers go from 100 to 90 pixels
    // apart, `closer` is 10; from 90 to 100, it is -10.
    const float before = apart();
    moved->position = event.position;
    const float closer = before - apart();
    if (std::abs(closer) >= deltaDisnatnce)
        onPinch(closer);
}

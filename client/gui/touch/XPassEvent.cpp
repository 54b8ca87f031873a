/*
 * Lets an overlay receive pointer events and hand them to what lies below it. A press stores the
 * object found by FindTarget for its finger, and the click is passed on only if the release does
 * not find a different one. Drags go to the scroll views that were collected when the drag began.
 * Clicks and drags share the flag m_HasPassEvent, which stops an event that comes back to this
 * overlay while it is being passed on.
 */
#include "client/gui/touch/XPassEvent.h"

#include "client/core/TimerManager.h"
#include "client/core/UIAdpat.h"
#include "client/gui/motion/XButtonScaleTween.h"
#include "client/gui/touch/XPreventClick.h"
#include "client/gui/touch/XScrollRect.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XPassEvent, Component)
{
    c.Field<&XPassEvent::onClick>("onClick");
    c.Field<&XPassEvent::isPreventClick>("isPreventClick");
    c.Field<&XPassEvent::isAll>("isAll");
    c.Field<&XPassEvent::isAdpat>("isAdpat");
    c.Field<&XPassEvent::m_debug>("m_debug", Marks::Content);
    c.Field<&XPassEvent::isAllPenetrate>("isAllPenetrate", "AllPenetrate");
    c.Field<&XPassEvent::isPenetrate>("isPenetrate", "penetrate");
    c.Operation<&XPassEvent::SetBlockInstanceID>("SetBlockInstanceID");
    c.Operation<&XPassEvent::OnPointerClick>("OnPointerClick");
    c.Operation<&XPassEvent::OnPointerDown>("OnPointerDown");
    c.Operation<&XPassEvent::OnPointerUp>("OnPointerUp");
    c.Operation<&XPassEvent::OnBeginDrag>("OnBeginDrag");
    c.Operation<&XPassEvent::OnEndDrag>("OnEndDrag");
    c.Operation<&XPassEvent::OnDrag>("OnDrag");
}

void XPassEvent::Start()
{
    // Cancels the scale of the user interface: a scale of 1.25 gives 0.8 here, and 1.25 * 0.8 = 1.
    if (isAdpat)
        transform()->setLocalScale(Vector3(1 / UIAdpat::AdpTargetScale()));
}

void XPassEvent::OnEnable()
{
    isDraging = false;
    // Presses and drags from before it was disabled must not be matched with new events.
    m_fingers.clear();
}

void XPassEvent::OnDestroy()
{
    if (onClick)
        onClick->RemoveAllListeners();
    onClick = nullptr;
}

std::vector<Ref<SceneObject>> XPassEvent::ObjectsBelow(const Component& overlay, const PointerEvent& event)
{
    // The hits keep the order of the raycast. References are returned, so callers can run handlers
    // while they go through the list.
    std::vector<PointerHit> hits;
    EventSystem::RaycastAll(event, hits);
    std::vector<Ref<SceneObject>> objects;
    for (const PointerHit& hit : hits)
        if (hit.object && hit.object != event.hit.object && hit.object != overlay.sceneObject())
            objects.push_back(hit.object);
    return objects;
}

SceneObject* XPassEvent::FindTarget(const PointerEvent& event) const
{
    for (const Ref<SceneObject>& object : ObjectsBelow(*this, event))
    {
        // The excluded object is never a target itself. It either ends the search or is skipped,
        // depending on isPenetrate.
        if (object->id() != m_blockInstanceID)
            return object;
        if (!isPenetrate)
            return nullptr;
    }
    return nullptr;
}

void XPassEvent::OnPointerDown(PointerEvent& event)
{
    const Ref<SceneObject> hit = m_fingers[event.pointerId].firstHit = FindTarget(event);
    if (auto* feedback = hit ? hit->GetComponent<XButtonScaleTween>() : nullptr)
        feedback->OnPointerDown(event);
}

void XPassEvent::OnPointerUp(PointerEvent& event)
{
    // Takes the object from the press, not the one now under the finger, so the element that got
    // the press feedback also gets its end. The entry stays, because PassClick still compares it.
    const Ref<SceneObject> hit = m_fingers[event.pointerId].firstHit;
    if (auto* feedback = hit ? hit->GetComponent<XButtonScaleTween>() : nullptr)
        feedback->OnPointerUp(event);
}

void XPassEvent::OnPointerClick(PointerEvent& event)
{
    // A receiver may itself pass the click on, back to this overlay. The nested call then ends
    // here instead of going round in circles.
    if (std::exchange(m_HasPassEvent, true))
        return;
    if (!isAllPenetrate)
        PassClick(event);
    else
        for (const Ref<SceneObject>& object : ObjectsBelow(*this, event))
            EventSystem::Execute(object, EventKind::PointerClick, event);
    m_HasPassEvent = false;
}

/// Not a routine of the overlay, which is often hidden by the click.
static Ref<Routine> ClickLater(Ref<SceneObject> target, Ref<PointerEvent> event, bool isLogged)
{
    co_await EndOfFrame();
    if (!target || !event)
        co_return;
    if (isLogged)
        Log::Info("穿透组件的名字：" + target->name());
    EventSystem::Execute(target, EventKind::PointerClick, *event);
}

void XPassEvent::PassClick(PointerEvent& event)
{
    // Taking the pressed object out of the entry keeps it from affecting a later click of the same
    // pointer id.
    const Ref<SceneObject> target = FindTarget(event),
                           pressed = std::exchange(m_fingers[event.pointerId].firstHit, nullptr);
    // A press on A with the release over B passes nothing and does not raise onClick either.
    // Without a recorded object, such as for a click without a press, the check does not apply.
    if (pressed && pressed != target)
    {
        if (m_debug)
            Log::Info("按下与松开不是同一个对象，不传递事件");
        return;
    }
    // An object with an XTouchClick does not get the click from here, but onClick below is still
    // raised.
    if (target && !isDraging && !target->GetComponent("XGUI::XTouchClick"))
    {
        if (m_debug)
            Log::Info("你的组件的名字：" + target->name());
        // The target is fixed before onClick runs, since its listeners may change what lies under
        // the pointer.
        TimerManager::AddCoroutine(ClickLater(target, &event, m_debug));
    }
    // With isPreventClick set, an empty place or a target with an XPreventClick keeps onClick
    // quiet; without it, neither matters.
    if (onClick && (!isPreventClick || (target && !target->GetComponent<XPreventClick>())))
        onClick->Invoke();
}

void XPassEvent::OnBeginDrag(PointerEvent& event)
{
    // Stays false unless drags are passed on, so that otherwise a drag does not suppress the
    // click.
    isDraging = isAll;
    std::vector<Ref<SceneObject>>& dragged = m_fingers[event.pointerId].dragged;
    dragged.clear();
    // The receivers are chosen once, so the scroll views keep getting the drag after the finger
    // has left them.
    for (const Ref<SceneObject>& object : ObjectsBelow(*this, event))
        if (isAll && object->id() != m_blockInstanceID && object->GetComponent<XScrollRect>())
            dragged.push_back(object);
    PassDrag(event, EventKind::BeginDrag);
}

void XPassEvent::OnDrag(PointerEvent& event)
{
    PassDrag(event, EventKind::Drag);
}

void XPassEvent::OnEndDrag(PointerEvent& event)
{
    isDraging = false;
    // Needs the list that the next line clears.
    PassDrag(event, EventKind::EndDrag);
    m_fingers[event.pointerId].dragged.clear();
}

void XPassEvent::PassDrag(PointerEvent& event, EventKind kind)
{
    if (!isAll || std::exchange(m_HasPassEvent, true))
        return;
    // Goes through a copy, because a handler may disable and enable this overlay, which clears
    // m_fingers during the loop.
    for (const Ref<SceneObject>& object : std::vector(m_fingers[event.pointerId].dragged))
        if (object)
            EventSystem::Execute(object, kind, event);
    m_HasPassEvent = false;
}

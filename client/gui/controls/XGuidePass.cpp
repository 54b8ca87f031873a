/*
 * Passes pointer events on to controls that lie below this object. A press looks up its targets
 * and stores them in hitObjs under the pointer's id. Release and click use the stored list, so one
 * gesture keeps its targets even if the objects below change, and the click removes the entry.
 * While PassEvent runs, s_hasPassEvent makes the pointer handlers return at once.
 */
#include "client/gui/controls/XGuidePass.h"

#include "client/gui/controls/XButton.h"
#include "client/gui/controls/XNormalButton.h"
#include "client/gui/controls/XToggle.h"
#include "client/gui/motion/XButtonScaleTween.h"
#include "client/gui/touch/XJoystick.h"
#include "client/gui/touch/XPassEvent.h"
#include "client/gui/touch/XTouchClick.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XGuidePass, Component)
{
    c.Field<&XGuidePass::passCount>("passCount");
    c.Field<&XGuidePass::m_debug>("m_debug", Marks::Content);
    c.Operation<&XGuidePass::SetBlockInstanceID>("SetBlockInstanceID");
    c.Operation<&XGuidePass::OnPointerClick>("OnPointerClick");
    c.Operation<&XGuidePass::OnPointerDown>("OnPointerDown");
    c.Operation<&XGuidePass::OnPointerUp>("OnPointerUp");
    c.Operation<&XGuidePass::OnDrag>("OnDrag");
}

XGuidePass::Objects XGuidePass::FindTargets(const PointerEvent& event) const
{
    Objects targets;
    int curPassCount = passCount;
    for (const Ref<SceneObject>& object : XPassEvent::ObjectsBelow(*this, event))
    {
        // With passCount 1 and a guided button on top, the button is taken and the limit rises to
        // 2, so the next control is taken as well before the loop ends. The limit is a local copy,
        // and passCount stays as it is.
        if (static_cast<int>(targets.size()) >= curPassCount)
            break;
        const auto* button = object->GetComponent<XButton>();
        // A disabled XButton does not count by itself, while the other kinds count by their
        // presence alone. Objects that are skipped use up no place in the limit.
        const bool isButton = button && button->enabled();
        const bool isControl = isButton || object->GetComponent<XJoystick>() ||
                               object->GetComponent<XToggle>() || object->GetComponent<XNormalButton>() ||
                               object->GetComponent<XTouchClick>();
        if (object->id() == m_blockInstanceID || !isControl)
            continue;
        targets.push_back(object);
        if (isButton && object->GetComponent<XGuidePass>())
            ++curPassCount; // a guided button adds one more target
    }
    return targets;
}

XGuidePass::Objects XGuidePass::TargetsOf(const PointerEvent& event) const
{
    // A pointer may have no stored press, for instance when its press arrived while another event
    // was being passed on. Its targets are then looked up at the time of this event.
    const auto press = hitObjs.find(event.pointerId);
    return press != hitObjs.end() ? press->second : FindTargets(event);
}

void XGuidePass::OnPointerDown(PointerEvent& event)
{
    if (s_hasPassEvent)
        return;
    // The local list is a copy, so the loops below do not depend on the map while handlers run.
    const Objects targets = hitObjs[event.pointerId] = FindTargets(event);
    EndFeedback(targets, event);
    PassEvent(targets, event, EventKind::PointerDown);
}

void XGuidePass::OnPointerUp(PointerEvent& event)
{
    if (s_hasPassEvent)
        return;
    const Objects targets = TargetsOf(event);
    EndFeedback(targets, event);
    PassEvent(targets, event, EventKind::PointerUp);
}

void XGuidePass::OnPointerClick(PointerEvent& event)
{
    if (s_hasPassEvent)
        return;
    // As without the guide, controls that the finger has left are not clicked.
    Objects targets = TargetsOf(event);
    // The gesture ends here, and its entry is removed before any click handler runs. TargetsOf has
    // returned a copy, so the targets remain usable.
    hitObjs.erase(event.pointerId);
    const Objects below = XPassEvent::ObjectsBelow(*this, event);
    std::erase_if(targets, [&](const Ref<SceneObject>& target)
                  { return std::ranges::find(below, target) == below.end(); });
    PassEvent(targets, event, EventKind::PointerClick);
}

// Calls the scale feedback directly instead of sending an event, so other handlers on the target
// notice no release.
void XGuidePass::EndFeedback(const Objects& targets, PointerEvent& event)
{
    for (const Ref<SceneObject>& object : targets)
        if (auto* feedback = object ? object->GetComponent<XButtonScaleTween>() : nullptr)
            feedback->OnPointerUp(event);
}

void XGuidePass::PassEvent(const Objects& targets, PointerEvent& event, EventKind kind) const
{
    // A target may carry an XGuidePass itself, since FindTargets accepts guided buttons. With the
    // flag set, that one returns at once instead of looking up targets of its own and passing the
    // event on again.
    s_hasPassEvent = true;
    for (const Ref<SceneObject>& object : targets)
    {
        // The handler of an earlier target may have destroyed this one, which leaves its reference
        // empty.
        if (!object)
            continue;
        if (m_debug)
            Log::Info("PassEvent你的组件的名字：" + object->name());
        EventSystem::Execute(object, kind, event);
    }
    s_hasPassEvent = false;
}

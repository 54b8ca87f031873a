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

void XGuidePass::FindTargets(const PointerEvent& event)
{
    hitObjs.clear();
    int curPassCount = passCount;
    for (const Ref<SceneObject>& object : XPassEvent::ObjectsBelow(*this, event))
    {
        if (static_cast<int>(hitObjs.size()) >= curPassCount)
            return;
        const auto* button = object->GetComponent<XButton>();
        const bool isButton = button && button->enabled();
        const bool isControl = isButton || object->GetComponent<XJoystick>() ||
                               object->GetComponent<XToggle>() || object->GetComponent<XNormalButton>() ||
                               object->GetComponent<XTouchClick>();
        if (object->id() == m_blockInstanceID || !isControl)
            continue;
        hitObjs.push_back(object);
        if (isButton && object->GetComponent<XGuidePass>())
            ++curPassCount; // a guided button lets one more through
    }
}

void XGuidePass::OnPointerDown(PointerEvent& event)
{
    if (s_hasPassEvent)
        return;
    FindTargets(event);
    EndFeedback(event);
    PassEvent(event, EventKind::PointerDown);
}

void XGuidePass::OnPointerUp(PointerEvent& event)
{
    if (s_hasPassEvent)
        return;
    if (hitObjs.empty())
        FindTargets(event);
    EndFeedback(event);
    PassEvent(event, EventKind::PointerUp);
}

void XGuidePass::OnPointerClick(PointerEvent& event)
{
    if (s_hasPassEvent)
        return;
    if (hitObjs.empty())
        FindTargets(event);
    PassEvent(event, EventKind::PointerClick);
    hitObjs.clear();
}

void XGuidePass::EndFeedback(PointerEvent& event) const
{
    for (const Ref<SceneObject>& object : std::vector(hitObjs))
        if (auto* feedback = object ? object->GetComponent<XButtonScaleTween>() : nullptr)
            feedback->OnPointerUp(event);
}

void XGuidePass::PassEvent(PointerEvent& event, EventKind kind) const
{
    s_hasPassEvent = true;
    for (const Ref<SceneObject>& object : std::vector(hitObjs))
    {
        if (!object)
            continue;
        if (m_debug)
            Log::Info("PassEvent你的组件的名字：" + object->name());
        EventSystem::Execute(object, kind, event);
    }
    s_hasPassEvent = false;
}

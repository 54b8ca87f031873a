#include "client/gui/screen/XCloseButtonAdapt.h"

#include "client/core/UIAdpat.h"
#include "client/platform/ExitKey.h"
#include "engine/objects/Register.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/ScreenPoints.h"

REGISTER(XCloseButtonAdapt, Component) {}

namespace
{
std::vector<XCloseButtonAdapt*> s_shown; ///< the window that was opened last comes last

/// Whether a finger could press it: nothing lies over its middle.
bool Press(const XCloseButtonAdapt& button)
{
    const RectTransform* rect = RectTransform::Of(button.transform());
    const Canvas* canvas = button.sceneObject()->GetComponentInParent<Canvas>();
    if (!rect || !canvas)
        return false;
    Ref<PointerEvent> event = New<PointerEvent>();
    const Vector3 middle = rect->TransformPoint({Vector2(rect->rect().center()), 0});
    event->position = event->pressPosition = Vector2(ScreenPoints::FromWorld(middle, canvas->eventCamera()));
    std::vector<PointerHit> hits;
    EventSystem::RaycastAll(*event, hits);
    if (hits.empty() || !hits.front().object->transform()->IsChildOf(rect))
        return false;
    event->hit = event->pressHit = hits.front();
    return EventSystem::Execute(button.sceneObject(), EventKind::PointerClick, *event);
}

[[maybe_unused]] const bool s_added = []
{
    ExitKey::closeWindow = []
    {
        const std::vector<XCloseButtonAdapt*> shown = s_shown;
        return std::any_of(shown.rbegin(), shown.rend(), [](const auto* button) { return Press(*button); });
    };
    return true;
}();
} // namespace

void XCloseButtonAdapt::OnEnable()
{
    s_shown.push_back(this);
}

void XCloseButtonAdapt::OnDisable()
{
    std::erase(s_shown, this);
}

void XCloseButtonAdapt::Start()
{
    transform()->setLocalScale(Vector3(1 / UIAdpat::AdpTargetScale()));
}

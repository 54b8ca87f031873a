/*
 * Sends the listed children from origin to point, each with its own offset and a staggered delay,
 * while a second tween swings them. A child is shown when its flight is set up and hidden on
 * arrival. The list of children is kept until getTweenTrans is called again.
 */
#include "client/gui/motion/XFlyTween.h"

#include "client/core/EngineExtension.h"
#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"

using namespace XGUI;

REGISTER(XFlyTween, Component)
{
    c.Field<&XFlyTween::point>("point");
    c.Field<&XFlyTween::origin>("origin");
    c.Field<&XFlyTween::rotateduration>("rotateduration");
    c.Field<&XFlyTween::rotateStartVecter>("rotateStartVecter");
    c.Field<&XFlyTween::rotateEndVecter>("rotateEndVecter");
    c.Field<&XFlyTween::moveduration>("moveduration");
    c.Field<&XFlyTween::delayinterval>("delayinterval");
    c.Field<&XFlyTween::offsetList>("offsetList");
    c.Operation<&XFlyTween::getTweenTrans>("getTweenTrans");
    c.Operation<&XFlyTween::PlayFlyAnim>("PlayFlyAnim", {nullptr});
}

void XFlyTween::getTweenTrans()
{
    tweenTranss = EngineExtension::FindAllChilds(*transform());
}

/// Ends flight and swing.
static void Stop(const Transform* child)
{
    Tweens::Kill(child, TweenedProperty::Position);
    Tweens::Kill(child, TweenedProperty::Rotation);
}

void XFlyTween::PlayFlyAnim(Action<> callback)
{
    if (tweenTranss.empty())
        getTweenTrans();
    if (!point || !origin)
        return;
    // The shorter list decides, so offsets without a child are ignored too.
    for (std::size_t i = 0; i < std::min(tweenTranss.size(), offsetList.size()); ++i)
    {
        const Ref<Transform>& child = tweenTranss[i];
        if (!child)
            continue;
        // Tweens of an earlier call would otherwise go on moving the child away from its new
        // start.
        Stop(child);
        // Local positions are used unconverted, so origin and point need the same parent space as
        // the children. The offset applies to the start only, and all flights end at the same
        // point.
        child->setLocalPosition(origin->localPosition() + offsetList[i]);
        child->sceneObject()->SetActive(true);
        child->setEulerAngles(rotateStartVecter);
        Ref<Tween> swing = Tweens::LocalAngle(*child, 2, rotateEndVecter, rotateduration);
        // Endless, so the swing lasts until the arrival or OnDestroy stops it.
        swing->loops = -1;
        swing->loopType = LoopType::Yoyo;
        Ref<Tween> flight = Tweens::LocalPosition(*child, point->localPosition(), moveduration);
        // With 0.15 the first child waits 0.15 seconds and the third 0.45. A missing child keeps
        // its slot.
        flight->delay = delayinterval * static_cast<float>(i + 1);
        flight->onComplete = [child, callback]
        {
            Stop(child);
            child->sceneObject()->SetActive(false);
            callback();
        };
    }
}

void XFlyTween::OnDestroy()
{
    // The tweens act on the children, which may outlive this component.
    for (const Ref<Transform>& child : tweenTranss)
        Stop(child);
}

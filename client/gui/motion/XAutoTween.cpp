/*
 * Lets the children hop up and back in a staggered wave. The end of the last hop schedules the
 * next wave through Repeat, which keeps the loop going until StopPlay. The list of children is
 * kept between waves.
 */
#include "client/gui/motion/XAutoTween.h"

#include "client/core/EngineExtension.h"
#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XAutoTween, Component)
{
    c.Field<&XAutoTween::minPercentage>("minPercentage");
    c.Field<&XAutoTween::maxPercentage>("maxPercentage");
    c.Field<&XAutoTween::duration>("duration");
    c.Field<&XAutoTween::delayduration>("delayduration");
    c.Field<&XAutoTween::callLerp>("callLerp");
    c.Operation<&XAutoTween::getTweenTrans>("getTweenTrans");
    c.Operation<&XAutoTween::PlayAutoAnim>("PlayAutoAnim");
    c.Operation<&XAutoTween::StopPlay>("StopPlay");
}

void XAutoTween::getTweenTrans()
{
    tweenTranss = EngineExtension::FindAllChilds(*transform());
    // Five children with a spacing of 0.22 and no callLerp give 1.1 seconds.
    callduration = (delayduration + callLerp) * static_cast<float>(tweenTranss.size());
}

void XAutoTween::PlayAutoAnim()
{
    if (tweenTranss.empty())
        getTweenTrans();
    // The targets below are relative to the current height, so a child caught in mid-hop would
    // climb higher with each restart.
    StopPlay(); // resets the positions
    Ref<Tween> hop;
    float delay = 0;
    for (const Ref<Transform>& child : tweenTranss)
    {
        if (child)
        {
            hop = Tweens::LocalY(*child, child->localPosition().y + maxPercentage, duration);
            hop->delay = delay;
            hop->loops = 2;
            hop->loopType = LoopType::Yoyo;
        }
        // Counts for a missing child too, so the others keep their time slots.
        delay += delayduration;
    }
    // The last hop has the longest delay and therefore ends last.
    if (hop)
        hop->onComplete = {this, &XAutoTween::Repeat};
}

void XAutoTween::Repeat()
{
    if (callTween)
        callTween->Kill();
    callTween = Tweens::Call(callduration, {this, &XAutoTween::PlayAutoAnim}, true);
}

void XAutoTween::StopPlay()
{
    for (const Ref<Transform>& child : tweenTranss)
        Tweens::Complete(child, TweenedProperty::Position);
    // Last, since the completion of the last jump starts the next loop.
    if (callTween)
        callTween->Kill();
}

/*
 * Animates the local scale of its object to endValue, after an optional delay. Play calls ResetEx
 * and then schedules Move, which creates the tween and hands it the ease or curve and the loop
 * settings. startValue is applied only through Place.
 */
#include "client/gui/motion/XScaleTween.h"

#include "engine/objects/Register.h"
#include "engine/ui/RectTransform.h"

using namespace XGUI;

REGISTER(XScaleTween, PropertyTween)
{
    c.Field<&XScaleTween::m_ease>("m_ease");
    c.Field<&XScaleTween::startValue>("startValue");
    c.Field<&XScaleTween::endValue>("endValue");
    c.Field<&XScaleTween::delay>("delay");
    c.Field<&XScaleTween::loops>("loops");
    c.Field<&XScaleTween::loopType>("loopType");
    c.Field<&XScaleTween::useCustomCurve>("useCustomCurve");
    c.Field<&XScaleTween::animationCurve>("animationCurve");
    c.Operation<&XScaleTween::SetPivot>("SetPivot");
}

bool XScaleTween::Place(bool atEnd)
{
    transform()->setLocalScale(atEnd ? endValue : startValue);
    return true;
}

void XScaleTween::Play()
{
    ResetEx();
    BeginAfter(delay, {this, &XScaleTween::Move});
}

void XScaleTween::Move()
{
    // The values are read when Move runs, so changes made during the delay still count.
    Ref<Tween> movement = Tweens::Scale(*transform(), endValue, duration);
    movement->ease = m_ease;
    if (useCustomCurve)
        movement->curve = animationCurve;
    movement->loops = loops;
    movement->loopType = loopType;
}

void XScaleTween::SetPivot(float fx, float fy)
{
    // Both arguments are divisors, so a zero in either leaves the pivot as it is. A size of 200 by
    // 100 with (400, 200) gives the pivot (0.5, 0.5).
    RectTransform* rect = RectTransform::Of(transform());
    if (rect && fx != 0 && fy != 0)
        rect->setPivot(rect->size() / Vector2(fx, fy));
}

#include "client/gui/motion/XEffectTween.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER_ENUM(XEffectTween::EffectType)
{
    c.Value("rock", XEffectTween::EffectType::rock);
    c.Value("translate", XEffectTween::EffectType::translate);
}

REGISTER(XEffectTween, DelayedTween)
{
    c.Field<&XEffectTween::effectType>("effectType");
    c.Field<&XEffectTween::m_easeType>("easeType");
    c.Field<&XEffectTween::m_ease>("ease");
    c.Field<&XEffectTween::effectRect>("effectRect");
    c.Field<&XEffectTween::loops>("loops");
    c.Field<&XEffectTween::loopType>("loopType");
    c.Field<&XEffectTween::startVect>("startVect");
    c.Field<&XEffectTween::endVect>("endVect");
}

void XEffectTween::OnCreate()
{
    if (!effectRect)
        effectRect = RectTransform::Of(transform());
}

void XEffectTween::Play(Action<> callback)
{
    if (effectRect)
        MoveAfterDelay(std::move(callback));
}

bool XEffectTween::Place(bool atEnd)
{
    if (!effectRect)
        return false;
    const Vector3 value = atEnd ? endVect : startVect;
    if (effectType == EffectType::rock)
        effectRect->setLocalEulerAngles(value);
    else
        effectRect->setAnchoredPosition(value);
    return true;
}

Ref<Tween> XEffectTween::Move()
{
    if (!effectRect)
        return nullptr;
    ResetEx();
    Ref<Tween> movement = effectType == EffectType::rock
                              ? Tweens::LocalRotation(*effectRect, endVect, duration)
                              : Tweens::AnchoredPosition(*effectRect, endVect, duration);
    movement->loops = loops;
    movement->loopType = loopType;
    return movement;
}

/*
 * Turns or moves a rectangle from startVect to endVect, as effectType selects. Play only hands
 * over to the delay of DelayedTween, and Move builds the tween afterwards. The choice of
 * effectType is repeated in property, Place and Move, which must agree.
 */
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
    c.Field<&XEffectTween::effectRect>("effectRect", Marks::Content);
    // Reading gives the object's own rectangle when effectRect is unset, while writing changes the
    // field itself.
    c.Property<&XEffectTween::rect, [](XEffectTween& self, Ref<RectTransform> rect)
               { self.effectRect = std::move(rect); }>("effectRect");
    c.Field<&XEffectTween::loops>("loops");
    c.Field<&XEffectTween::loopType>("loopType");
    c.Field<&XEffectTween::startVect>("startVect");
    c.Field<&XEffectTween::endVect>("endVect");
}

RectTransform* XEffectTween::rect() const
{
    return effectRect ? effectRect.get() : RectTransform::Of(transform());
}

void XEffectTween::Play(Action<> callback)
{
    // Without a rectangle nothing starts, and the callback is not called.
    if (rect())
        MoveAfterDelay(std::move(callback));
}

bool XEffectTween::Place(bool atEnd)
{
    if (!rect())
        return false;
    const Vector3 value = atEnd ? endVect : startVect;
    if (effectType == EffectType::rock)
        rect()->setLocalEulerAngles(value);
    else
        rect()->setAnchoredPosition(value);
    return true;
}

Ref<Tween> XEffectTween::Move()
{
    // Checked again, because the rectangle may have gone during the delay.
    if (!rect())
        return nullptr;
    // The tween is given only its end, so the start value has to be in place before it is created.
    ResetEx();
    Ref<Tween> movement = effectType == EffectType::rock
                              ? Tweens::LocalRotation(*rect(), endVect, duration)
                              : Tweens::AnchoredPosition(*rect(), endVect, duration);
    movement->loops = loops;
    movement->loopType = loopType;
    return movement;
}

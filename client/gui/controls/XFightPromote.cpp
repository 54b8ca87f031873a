/*
 * Plays a chain of tweens in two parts. PromoteAnim resets the display and runs a sequence of
 * fade-in, counting text and fade-out, whose completion calls Fly. Fly moves the marker to its
 * destination, hides it and runs the callback, which has been handed through both closures. Stop
 * ends either part and runs before each start and on destruction.
 */
#include "client/gui/controls/XFightPromote.h"

#include "client/gui/texts/XTextMesh.h"
#include "engine/io/Text.h"
#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"
#include "engine/ui/CanvasGroup.h"

using namespace XGUI;

REGISTER(XFightPromote, Component)
{
    c.Field<&XFightPromote::rootTrans>("rootTrans");
    c.Field<&XFightPromote::rootGroup>("rootGroup");
    c.Field<&XFightPromote::tweenText>("tweenText");
    c.Field<&XFightPromote::point>("point");
    c.Field<&XFightPromote::startTans>("startTans");
    c.Field<&XFightPromote::baoGuang>("baoGuang");
    c.Field<&XFightPromote::border>("border");
    c.Field<&XFightPromote::m_FadeInTime>("m_FadeInTime");
    c.Field<&XFightPromote::m_FadeInDelayTime>("m_FadeInDelayTime");
    c.Field<&XFightPromote::m_TextTime>("m_TextTime");
    c.Field<&XFightPromote::m_FadeOutTime>("m_FadeOutTime");
    c.Field<&XFightPromote::m_FadeOutDelayTime>("m_FadeOutDelayTime");
    c.Field<&XFightPromote::m_moveTime>("m_moveTime");
    c.Operation<&XFightPromote::PromoteAnim>("PromoteAnim", {nullptr});
}

void XFightPromote::PromoteAnim(std::int32_t target, Action<> callback)
{
    if (!rootGroup || !tweenText || !startTans || !point)
        return;
    // A running animation would go on changing the same objects, so it must end before they are
    // reset.
    Stop();
    startTans->sceneObject()->SetActive(false);
    // The flight starts from here, the origin of the marker's parent.
    startTans->setLocalPosition(c_zero);
    ShowDecoration(true);
    tweenText->setText("");
    rootGroup->alpha = 0;

    // With the default times, the sequence takes 0.25 s to fade in, 0.75 s to count and 0.8 s to
    // fade out, 1.8 s in all. The flight adds 0.45 s.
    Ref<TweenSequence> sequence = Tweens::Sequence();
    Ref<Tween> fadeIn = Tweens::Alpha(*rootGroup, 1, m_FadeInTime);
    fadeIn->delay = m_FadeInDelayTime;
    sequence->Add(fadeIn);
    // The cast cuts off fractions, so 12.7 is shown as "+12".
    sequence->Add(Tweens::Number(
        tweenText, [] { return 0; },
        [text = tweenText](double number)
        { text->setText(Format("+{0}", static_cast<std::int32_t>(number))); },
        target, m_TextTime));
    Ref<Tween> fadeOut = Tweens::Alpha(*rootGroup, 0, m_FadeOutTime);
    fadeOut->delay = m_FadeOutDelayTime;
    sequence->Add(fadeOut);
    // The component may be gone when the sequence completes, so the reference is tested before Fly
    // is called.
    sequence->onComplete = [self = Ref(this), callback = std::move(callback)]
    {
        if (self)
            self->Fly(callback);
    };
}

void XFightPromote::Fly(Action<> callback)
{
    ShowDecoration(false);
    if (!startTans || !point)
        return;
    startTans->sceneObject()->SetActive(true);
    Ref<Tween> flight = Tweens::Position(*startTans, point->position(), m_moveTime);
    flight->ease = Ease::OutCirc;
    // The marker is captured itself, so the one that flew is hidden even if startTans has been set
    // to another object meanwhile.
    flight->onComplete = [marker = startTans, callback = std::move(callback)]
    {
        marker->sceneObject()->SetActive(false);
        callback();
    };
}

void XFightPromote::ShowDecoration(bool shown)
{
    // Both objects are optional, unlike the four that PromoteAnim requires.
    for (const Ref<SceneObject>& object : {baoGuang, border})
        if (object)
            object->SetActive(shown);
}

void XFightPromote::Stop()
{
    // The flight is a tween of its own outside the sequence, so it has to be ended separately.
    Tweens::Kill(startTans, TweenedProperty::Position);
    Tweens::Kill(rootGroup); // ends the whole sequence
}

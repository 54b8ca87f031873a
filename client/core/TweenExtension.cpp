#include "client/core/TweenExtension.h"

#include "engine/animation/ClipPlayer.h"
#include "engine/io/Text.h"
#include "engine/lua/LuaState.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"
#include "engine/ui/Text.h"
#include "engine/ui/TextMeshText.h"

EXTEND(Tween)
{
    c.Operation<&TweenExtension::SetTweenOnUpdate>("SetTweenOnUpdate");
    c.Operation<&TweenExtension::SetTweenOnComplete>("SetTweenOnComplete");
}

EXTEND(SceneObject)
{
    c.Operation<&TweenExtension::DOSetActive>("DOSetActive");
    c.Operation<&TweenExtension::DOKill>("DOKill", {false});
}

Tween* TweenExtension::SetTweenOnUpdate(Tween& tween, const LuaTable& self, Action<LuaTable> callBack)
{
    tween.onUpdate = Action<>([self, callBack = std::move(callBack)] { callBack(self); });
    return &tween;
}

Tween* TweenExtension::SetTweenOnComplete(Tween& tween, const LuaTable& self, Action<LuaTable> callBack)
{
    tween.onComplete = Action<>([self, callBack = std::move(callBack)] { callBack(self); });
    return &tween;
}

void TweenExtension::DOFloatText(Component* text, float from, float to, float duration, Action<> action)
{
    if (!text)
        return;
    Tweens::Kill(text, TweenedProperty::Text);
    auto value = std::make_shared<double>(from);
    auto show = [text = Ref<Component>(text), value](double now)
    {
        *value = now;
        std::string whole = ToText(static_cast<std::int64_t>(now));
        if (auto* plain = dynamic_cast<Text*>(text.get()))
            plain->setText(std::move(whole));
        else if (auto* mesh = dynamic_cast<TextMeshText*>(text.get()))
            mesh->setText(std::move(whole));
    };
    Ref<Tween> tween = Tweens::Number(text, Callback<double>([value] { return *value; }),
                                      Action<double>(show), to, duration);
    tween->setKey(text); // found by the next call
    tween->property = TweenedProperty::Text;
    tween->onComplete = std::move(action);
}

Ref<Tween> TweenExtension::DORotateX(Transform& target, float endValue, float duration, RotateMode mode)
{
    return Tweens::Angle(target, 0, endValue, duration, mode);
}
Ref<Tween> TweenExtension::DORotateY(Transform& target, float endValue, float duration, RotateMode mode)
{
    return Tweens::Angle(target, 1, endValue, duration, mode);
}
Ref<Tween> TweenExtension::DORotateZ(Transform& target, float endValue, float duration, RotateMode mode)
{
    return Tweens::Angle(target, 2, endValue, duration, mode);
}
Ref<Tween> TweenExtension::DOLocalRotateX(Transform& target, float endValue, float duration, RotateMode mode)
{
    return Tweens::LocalAngle(target, 0, endValue, duration, mode);
}
Ref<Tween> TweenExtension::DOLocalRotateY(Transform& target, float endValue, float duration, RotateMode mode)
{
    return Tweens::LocalAngle(target, 1, endValue, duration, mode);
}
Ref<Tween> TweenExtension::DOLocalRotateZ(Transform& target, float endValue, float duration, RotateMode mode)
{
    return Tweens::LocalAngle(target, 2, endValue, duration, mode);
}

Ref<Tween> TweenExtension::DOSetActive(SceneObject& object, bool value, float duration)
{
    // Not its onComplete: that is the caller's, who may replace it.
    return Tweens::Number(
        nullptr, [] { return 0.0; },
        [target = Ref<SceneObject>(&object), value](double part)
        {
            if (part >= 1 && target)
                target->SetActive(value);
        },
        1, duration);
}

int TweenExtension::DOKill(SceneObject& object, bool complete)
{
    return complete ? Tweens::Complete(&object) : Tweens::Kill(&object);
}

void TweenExtension::AnimationNegative(ClipPlayer& player, const std::string& name, float speed)
{
    ClipState* state = player.GetState(name);
    if (!state)
        return;
    state->speed = speed;
    state->setTime(speed != 1 ? state->length() : 0);
    player.Play(name);
}

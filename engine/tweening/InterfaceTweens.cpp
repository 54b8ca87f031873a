// Tweens of rectangles, fade groups and graphics.

#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"
#include "engine/tweening/ValueTween.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Graphic.h"

EXTEND(Tweens)
{
    c.Operation<&Tweens::AnchoredPosition>("AnchoredPosition");
    c.Operation<&Tweens::Size>("Size");
    // Two functions share one script name. Overload selects each by its parameter types, first the
    // one for groups and then the one for graphics.
    c.Operation<Overload<CanvasGroup&, float, float>(&Tweens::Alpha)>("Alpha");
    c.Operation<Overload<Graphic&, float, float>(&Tweens::Alpha)>("Alpha");
    c.Operation<&Tweens::Color>("Color");
}

Ref<Tween> Tweens::AnchoredPosition(RectTransform& target, Vector2 end, float duration)
{
    // The lambdas capture by copy, so they need this Ref: capturing the reference itself would
    // copy the whole object.
    Ref<RectTransform> moved(&target);
    return Start(New<ValueTween<Vector2>>(
                     &target, [=] { return moved->anchoredPosition(); },
                     [=](Vector2 position) { moved->setAnchoredPosition(position); }, end),
                 duration, &target, TweenedProperty::Position);
}

Ref<Tween> Tweens::Size(RectTransform& target, Vector2 end, float duration)
{
    Ref<RectTransform> moved(&target);
    return Start(New<ValueTween<Vector2>>(
                     &target, [=] { return moved->sizeDelta(); },
                     [=](Vector2 size) { moved->setSizeDelta(size); }, end),
                 duration, &target, TweenedProperty::Size);
}

Ref<Tween> Tweens::Alpha(CanvasGroup& target, float end, float duration)
{
    Ref<CanvasGroup> faded(&target);
    // A curve may swing past its end, so the setter limits the value: an alpha of 1.1 is stored as
    // 1.
    return Start(New<ValueTween<double>>(
                     &target, [=] { return faded->alpha; },
                     [=](double alpha) { faded->alpha = Clamp01(static_cast<float>(alpha)); }, end),
                 duration, &target, TweenedProperty::Color);
}

// Carries the same property tag as Color below, so a Kill limited to TweenedProperty::Color ends
// both kinds on a graphic.
Ref<Tween> Tweens::Alpha(Graphic& target, float end, float duration)
{
    Ref<Graphic> faded(&target);
    return Start(New<ValueTween<double>>(
                     &target, [=] { return faded->color().a; },
                     [=](double alpha)
                     {
                         ::Color color = faded->color();
                         // The colour is read anew at each write and only its alpha is replaced,
                         // so red, green and blue that others set meanwhile stay.
                         color.a = Clamp01(static_cast<float>(alpha));
                         faded->setColor(color);
                     },
                     end),
                 duration, &target, TweenedProperty::Color);
}

Ref<Tween> Tweens::Color(Graphic& target, ::Color end, float duration)
{
    Ref<Graphic> coloured(&target);
    return Start(New<ValueTween<Vector4>>(
                     &target,
                     [=]
                     {
                         ::Color now = coloured->color();
                         // All four channels travel as one vector in the order r, g, b, a. The
                         // setter and the end value below rely on the same order.
                         return Vector4(now.r, now.g, now.b, now.a);
                     },
                     [=](Vector4 value)
                     {
                         // Each channel is limited by itself, since an overshooting curve can push
                         // one out of range while the others still lie within it.
                         value = glm::clamp(value, 0.0f, 1.0f);
                         coloured->setColor({value.x, value.y, value.z, value.w});
                     },
                     Vector4(end.r, end.g, end.b, end.a)),
                 duration, &target, TweenedProperty::Color);
}

#pragma once

#include "engine/tweening/Tweens.h"

class ClipPlayer;
class Component;
class LuaTable;
class SceneObject;

/// Tweens of texts, single angles and activation, and the end of all tweens of an object.
struct TweenExtension
{
    /// Calls the function with the table as its first argument, like a script's method.
    static Tween* SetTweenOnUpdate(Tween& tween, const LuaTable& self, Action<LuaTable> callBack);
    static Tween* SetTweenOnComplete(Tween& tween, const LuaTable& self, Action<LuaTable> callBack);

    template <class AnyText>
    static Ref<Tween> DOText(AnyText& text, std::string endValue, float duration, bool richTextEnabled = true,
                             Scramble scrambleMode = Scramble::None, std::string scrambleChars = {})
    {
        return Tweens::Text(text, std::move(endValue), duration, richTextEnabled, scrambleMode,
                            std::move(scrambleChars));
    }
    /// Counts from one integer to another in a text. A second call ends its first counter.
    static void DOFloatText(Component* text, float from, float to, float duration = 0.2f,
                            Action<> action = {});

    static Ref<Tween> DORotateX(Transform& target, float endValue, float duration,
                                RotateMode mode = RotateMode::Fast);
    static Ref<Tween> DORotateY(Transform& target, float endValue, float duration,
                                RotateMode mode = RotateMode::Fast);
    static Ref<Tween> DORotateZ(Transform& target, float endValue, float duration,
                                RotateMode mode = RotateMode::Fast);
    static Ref<Tween> DOLocalRotateX(Transform& target, float endValue, float duration,
                                     RotateMode mode = RotateMode::Fast);
    static Ref<Tween> DOLocalRotateY(Transform& target, float endValue, float duration,
                                     RotateMode mode = RotateMode::Fast);
    static Ref<Tween> DOLocalRotateZ(Transform& target, float endValue, float duration,
                                     RotateMode mode = RotateMode::Fast);

    /// Activates or deactivates the object after a delay in seconds, even if its tweens are killed.
    static Ref<Tween> DOSetActive(SceneObject& object, bool value, float duration);
    static int DOKill(SceneObject& object, bool complete = false);

    /// Plays the clip with a speed factor; any factor other than 1 starts at its end.
    static void AnimationNegative(ClipPlayer& player, const std::string& name, float speed = 1);
};

#pragma once

#include "engine/tweening/Tweens.h"

class ClipPlayer;
class Component;
class LuaTable;
class SceneObject;

/// Tweens of texts, single angles and activation, and the end of all that belongs to an object.
struct TweenExtension
{
    /// Calls the function with the table, as a script's method expects.
    static Tween* SetTweenOnUpdate(Tween& tween, const LuaTable& self, Action<LuaTable> callBack);
    static Tween* SetTweenOnComplete(Tween& tween, const LuaTable& self, Action<LuaTable> callBack);

    template <class AnyText>
    static Ref<Tween> DOText(AnyText& text, std::string endValue, float duration, bool richTextEnabled = true,
                             Scramble scrambleMode = Scramble::None, std::string scrambleChars = {})
    {
        return Tweens::Text(text, std::move(endValue), duration, richTextEnabled, scrambleMode,
                            std::move(scrambleChars));
    }
    /// Counts from one whole number to another. A second call ends the first one's counter.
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

    /// Switches the object after so many seconds, whatever is killed on it meanwhile.
    static Ref<Tween> DOSetActive(SceneObject& object, bool value, float duration);
    static int DOKill(SceneObject& object, bool complete = false);

    /// Plays the clip at that speed; any other than 1 starts from its end.
    static void AnimationNegative(ClipPlayer& player, const std::string& name, float speed = 1);
};

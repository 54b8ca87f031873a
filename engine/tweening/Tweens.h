#pragma once

#include "engine/objects/Math.h"
#include "engine/tweening/TweenSequence.h"

class CanvasGroup;
class Graphic;
class RectTransform;
class Text;
class TextMeshText;
class Transform;

/// Path of a rotation to its end value.
enum class RotateMode : std::int32_t
{
    Fast,     ///< shortest rotation
    Full,     ///< angles as given, full turns included
    AddWorld, ///< rotates by the angles about the world's axes
    AddLocal  ///< rotates by the angles about the object's own axes
};

/// Placeholder for the part of a text that has not appeared yet.
enum class Scramble : std::int32_t
{
    None, ///< old text
    All,
    Uppercase,
    Lowercase,
    Numerals,
    Custom ///< given set of characters
};

/// Starts and ends tweens. Angles are in degrees, durations in seconds.
class Tweens
{
public:
    REGISTERED_VALUE(Tweens)

    /// Animates any number or vector. Ends with its owner, which may be null; it has no key.
    static Ref<Tween> Number(Counted* owner, Callback<double> get, Action<double> set, double end,
                             float duration);
    static Ref<Tween> Vector(Counted* owner, Callback<Vector3> get, Action<Vector3> set, Vector3 end,
                             float duration);

    static Ref<Tween> Position(Transform& target, Vector3 end, float duration);
    static Ref<Tween> LocalPosition(Transform& target, Vector3 end, float duration);
    static Ref<Tween> LocalX(Transform& target, float end, float duration);
    static Ref<Tween> LocalY(Transform& target, float end, float duration);
    static Ref<Tween> Scale(Transform& target, Vector3 end, float duration);
    static Ref<Tween> Rotation(Transform& target, Vector3 end, float duration,
                               RotateMode mode = RotateMode::Fast);
    static Ref<Tween> LocalRotation(Transform& target, Vector3 end, float duration,
                                    RotateMode mode = RotateMode::Fast);
    /// Rotates about one axis: 0 is x, 1 is y, 2 is z. The other two angles stay.
    static Ref<Tween> Angle(Transform& target, int axis, float end, float duration,
                            RotateMode mode = RotateMode::Fast);
    static Ref<Tween> LocalAngle(Transform& target, int axis, float end, float duration,
                                 RotateMode mode = RotateMode::Fast);

    static Ref<Tween> AnchoredPosition(RectTransform& target, Vector2 end, float duration);
    static Ref<Tween> Size(RectTransform& target, Vector2 end, float duration);
    static Ref<Tween> Alpha(CanvasGroup& target, float end, float duration);
    static Ref<Tween> Alpha(Graphic& target, float end, float duration);
    static Ref<Tween> Color(Graphic& target, ::Color end, float duration);
    /// Replaces the old text character by character. With rich text, tags take no time and
    /// are never cut. `scrambleCharacters` is the set for `Scramble::Custom`.
    static Ref<Tween> Text(::Text& target, std::string end, float duration, bool richText = true,
                           Scramble scramble = Scramble::None, std::string scrambleCharacters = {});
    static Ref<Tween> Text(TextMeshText& target, std::string end, float duration, bool richText = true,
                           Scramble scramble = Scramble::None, std::string scrambleCharacters = {});

    /// Creates an empty sequence. Steps can be added until its first frame, or later.
    static Ref<TweenSequence> Sequence();
    /// Calls a function after a delay in seconds, unless killed before.
    static Ref<Tween> Call(float seconds, Action<> call, bool unscaled = false);

    /// Kills all tweens of the object or of its components, or those of one property, and the sequences that
    /// contain one. Returns their number.
    static int Kill(const Counted* key, std::optional<TweenedProperty> property = {});
    /// Like `Kill`, but each jumps to its end first.
    static int Complete(const Counted* key, std::optional<TweenedProperty> property = {});
    static bool IsAnimated(const Counted* key, TweenedProperty property)
    {
        return !KeyedTo(key, property).empty();
    }
    static void KillAll();

    /// Running tweens in start order. Read only; the list stays up to date.
    using List = Shared<std::vector<Ref<Tween>>>;
    static Ref<List> active();

    /// Advances all tweens, once a frame.
    static void Step();

private:
    friend class Tween;
    friend class TweenSequence;

    /// Removes a tween that has ended or become a step of a sequence.
    static void Leave(Tween& tween);
    static void DropEnded();
    static Ref<Tween> Start(Ref<Tween> tween, float duration, Counted* key = nullptr,
                            TweenedProperty property = TweenedProperty::Other);
    static std::vector<Ref<Tween>> KeyedTo(const Counted* key, std::optional<TweenedProperty> property);
};

ENUMERATION(RotateMode)
ENUMERATION(Scramble)

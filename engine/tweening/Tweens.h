#pragma once

#include "engine/objects/Math.h"
#include "engine/tweening/TweenSequence.h"

class CanvasGroup;
class Graphic;
class RectTransform;
class Text;
class TextMeshText;
class Transform;

/// How a rotation gets to its end.
enum class RotateMode : std::int32_t
{
    Fast,     ///< the shortest way
    Full,     ///< the angles as given, full turns included
    AddWorld, ///< turns by the angles about the world's axes
    AddLocal  ///< turns by the angles about its own axes
};

/// What fills the part of a text that is still to come.
enum class Scramble : std::int32_t
{
    None, ///< the old text
    All,
    Uppercase,
    Lowercase,
    Numerals,
    Custom ///< a given set
};

/// Starts tweens, and ends them by what they are keyed to. Angles are in degrees, durations in seconds.
class Tweens
{
public:
    REGISTERED_VALUE(Tweens)

    /// Any number or vector. It ends with its owner, which may be none; it has no key.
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
    /// About one axis alone: 0 is x, 1 is y, 2 is z. The other two angles stay.
    static Ref<Tween> Angle(Transform& target, int axis, float end, float duration,
                            RotateMode mode = RotateMode::Fast);
    static Ref<Tween> LocalAngle(Transform& target, int axis, float end, float duration,
                                 RotateMode mode = RotateMode::Fast);

    static Ref<Tween> AnchoredPosition(RectTransform& target, Vector2 end, float duration);
    static Ref<Tween> Size(RectTransform& target, Vector2 end, float duration);
    static Ref<Tween> Alpha(CanvasGroup& target, float end, float duration);
    static Ref<Tween> Alpha(Graphic& target, float end, float duration);
    static Ref<Tween> Color(Graphic& target, ::Color end, float duration);
    /// Puts the end text in place of the old one, character by character. With rich text, tags take no time and
    /// are never cut. `scrambleCharacters` are those of the given set.
    static Ref<Tween> Text(::Text& target, std::string end, float duration, bool richText = true,
                           Scramble scramble = Scramble::None, std::string scrambleCharacters = {});
    static Ref<Tween> Text(TextMeshText& target, std::string end, float duration, bool richText = true,
                           Scramble scramble = Scramble::None, std::string scrambleCharacters = {});

    /// Steps are added to it until its first frame, or later.
    static Ref<TweenSequence> Sequence();
    /// Calls after so many seconds, unless it is killed before.
    static Ref<Tween> Call(float seconds, Action<> call, bool unscaled = false);

    /// Ends all that is keyed to the object, or to a component of it, with the sequences that have such a
    /// step. Returns how many ended.
    static int Kill(const Counted* key);
    /// The same, but each jumps to its end first.
    static int Complete(const Counted* key);
    static void KillAll();

    /// All that run, in the order started; the one list, which stays up to date. It is only read.
    using List = Shared<std::vector<Ref<Tween>>>;
    static Ref<List> active();

    /// Advances all; the frame calls it.
    static void Step();

private:
    friend class Tween;
    friend class TweenSequence;

    /// It is over, or the step of a sequence from now on.
    static void Leave(Tween& tween);
    static void DropEnded();
    static Ref<Tween> Start(Ref<Tween> tween, float duration, Counted* key = nullptr);
    static std::vector<Ref<Tween>> KeyedTo(const Counted* key);
};

ENUMERATION(RotateMode)
ENUMERATION(Scramble)

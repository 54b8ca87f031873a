/*
 * Creates tweens, steps them once a frame and finds them by key. Start numbers each one and
 * appends it to s_list, which is therefore sorted by start order. Ended tweens and those that
 * became steps of a sequence are dropped from it, often together after a pass. Kill and Complete
 * look tweens up in the TweenKeys index and act on the outermost sequence.
 */
#include "engine/tweening/Tweens.h"

#include "engine/objects/AtStart.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Register.h"
#include "engine/objects/ScriptLine.h"
#include "engine/objects/Transform.h"
#include "engine/tweening/ValueTween.h"

REGISTER_ENUM(RotateMode)
{
    c.Value("Fast", RotateMode::Fast);
    c.Value("Full", RotateMode::Full);
    c.Value("AddWorld", RotateMode::AddWorld);
    c.Value("AddLocal", RotateMode::AddLocal);
}

REGISTER(Tweens)
{
    c.Operation<&Tweens::Number>("Number");
    c.Operation<&Tweens::Vector>("Vector");
    c.Operation<&Tweens::Position>("Position");
    c.Operation<&Tweens::LocalPosition>("LocalPosition");
    c.Operation<&Tweens::LocalX>("LocalX");
    c.Operation<&Tweens::LocalY>("LocalY");
    c.Operation<&Tweens::Scale>("Scale");
    c.Operation<&Tweens::Rotation>("Rotation", {std::int64_t(0)});
    c.Operation<&Tweens::LocalRotation>("LocalRotation", {std::int64_t(0)});
    c.Operation<&Tweens::Angle>("Angle", {std::int64_t(0)});
    c.Operation<&Tweens::LocalAngle>("LocalAngle", {std::int64_t(0)});
    c.Operation<&Tweens::Sequence>("Sequence");
    c.Operation<[](float seconds, Action<> call, bool unscaled)
                {
                    if (!call)
                        ScriptLine::ReportMisspelt("Tweens.Call got nil in place of a function");
                    return Tweens::Call(seconds, std::move(call), unscaled);
                }>("Call", {false});
    // The wrapper leaves out the property, so a script's Kill ends the tweens of all properties of
    // the key.
    c.Operation<[](const Counted* key) { return Tweens::Kill(key); }>("Kill");
    c.Operation<[](const Counted* key) { return Tweens::Complete(key); }>("Complete");
    c.Operation<&Tweens::KillAll>("KillAll");
    c.Property<&Tweens::active>("active");
}

namespace
{
// A counted object because active() hands it out; its count tells Leave whether anyone else holds
// it.
const Ref<Tweens::List> s_list = New<Tweens::List>();
bool s_stepping = false;

const AtStart s_added = []
{
    Frame::Add(Phase::Tweens, &Tweens::Step);
    Frame::Add(Phase::Reset, &Tweens::KillAll);
};
} // namespace

void Tweens::Step()
{
    // Callbacks start and end others meanwhile. The new ones wait, the others only go when all have had their turn.
    auto& tweens = s_list->items;
    s_stepping = true;
    // The count is taken first, so tweens started by callbacks wait for the next pass. Going by
    // index and holding a Ref matter because such a start may move the vector's storage.
    for (std::size_t i = 0, count = tweens.size(); i < count; ++i)
        if (Ref<Tween> tween = tweens[i]; !tween->m_sequence)
            tween->Step();
    s_stepping = false;
    DropEnded();
}

void Tweens::DropEnded()
{
    std::erase_if(s_list->items,
                  [](const Ref<Tween>& tween) { return !tween->running() || tween->m_sequence; });
}

void Tweens::Leave(Tween& tween)
{
    // Without other owners of the list, ended tweens can be removed together later.
    if (s_stepping || s_list.handle()->strong == 1)
        return;
    auto& tweens = s_list->items;
    // A binary search works because numbers only grow and Start appends.
    auto place = std::lower_bound(tweens.begin(), tweens.end(), tween.m_number,
                                  [](const Ref<Tween>& one, auto number) { return one->m_number < number; });
    // The comparison is needed for tweens that never went through Start: their number is 0, so the
    // search finds the first entry, which is another tween.
    if (place != tweens.end() && *place == &tween)
        tweens.erase(place);
}

Ref<Tween> Tweens::Start(Ref<Tween> tween, float duration, Counted* key, TweenedProperty property)
{
    static std::int64_t s_started = 0;
    tween->duration = duration;
    tween->property = property;
    tween->m_number = ++s_started;
    tween->setKey(key);
    s_list->items.push_back(tween);
    return tween;
}

Ref<Tween> Tweens::Number(Counted* owner, Callback<double> get, Action<double> set, double end,
                          float duration)
{
    return Start(New<ValueTween<double>>(owner, std::move(get), std::move(set), end), duration);
}

Ref<Tween> Tweens::Vector(Counted* owner, Callback<Vector3> get, Action<Vector3> set, Vector3 end,
                          float duration)
{
    return Start(New<ValueTween<Vector3>>(owner, std::move(get), std::move(set), end), duration);
}

Ref<TweenSequence> Tweens::Sequence()
{
    Ref<TweenSequence> sequence = New<TweenSequence>();
    // The duration of 0 has no effect, since a sequence takes its length from its steps.
    Start(sequence, 0);
    return sequence;
}

Ref<Tween> Tweens::Call(float seconds, Action<> call, bool unscaled)
{
    // Animates nothing and only lets the time pass. The callback can be set after Start because
    // the first step comes later.
    Ref<Tween> tween = Start(New<Tween>(), seconds);
    tween->onComplete = std::move(call);
    tween->unscaled = unscaled;
    return tween;
}

Ref<Tweens::List> Tweens::active()
{
    // Within a pass the list may still contain ended tweens, as removing them would disturb Step.
    if (!s_stepping)
        DropEnded();
    return s_list;
}

std::vector<Ref<Tween>> Tweens::KeyedTo(const Counted* key, std::optional<TweenedProperty> property)
{
    std::vector<Ref<Tween>> found;
    // A component's tweens are indexed under its scene object as well, so either one finds them.
    for (auto [at, end] = TweenKeys::All().equal_range(key); at != end; ++at)
    {
        Tween* tween = at->second;
        if (!tween->m_key || // another object may have got its key's place
            (property && tween->property != *property))
            continue;
        // A step cannot be ended alone, so the outermost sequence takes its place in the result.
        while (tween->m_sequence)
            tween = tween->m_sequence;
        if (tween->running() && !tween->destroyed())
            found.emplace_back(tween);
    }
    auto number = [](const Ref<Tween>& tween) { return tween->m_number; };
    // Sorting gives start order and puts equal entries side by side, as std::unique needs: a
    // sequence with three steps on one object is found three times but returned once.
    std::ranges::sort(found, {}, number);
    found.erase(std::unique(found.begin(), found.end()), found.end());
    return found;
}

int Tweens::Kill(const Counted* key, std::optional<TweenedProperty> property)
{
    // Works on a separate list, because each Kill removes entries from the index that KeyedTo
    // walks through.
    auto found = KeyedTo(key, property);
    for (const Ref<Tween>& tween : found)
        tween->Kill();
    return static_cast<int>(found.size());
}

int Tweens::Complete(const Counted* key, std::optional<TweenedProperty> property)
{
    int ended = 0;
    for (const Ref<Tween>& tween : KeyedTo(key, property))
    {
        // The completion of an earlier one may have ended it.
        ended += tween->running();
        tween->Complete();
    }
    return ended;
}

void Tweens::KillAll()
{
    // Iterates over a copy, since a Kill may erase from the list at once when others hold it.
    for (const Ref<Tween>& tween : std::vector(s_list->items))
        tween->Kill();
}

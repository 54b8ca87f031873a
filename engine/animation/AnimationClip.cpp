#include "engine/animation/AnimationClip.h"

#include "engine/assets/AssetKinds.h"
#include "engine/objects/Register.h"

REGISTER(ClipEvent)
{
    c.Field<&ClipEvent::time>("time");
    c.Field<&ClipEvent::functionName>("functionName");
    c.Field<&ClipEvent::text>("text");
    c.Field<&ClipEvent::requireReceiver>("requireReceiver");
}

REGISTER(ReferenceKey)
{
    c.Field<&ReferenceKey::time>("time");
    c.Field<&ReferenceKey::value>("value");
}

REGISTER(ClipCurve)
{
    c.Field<&ClipCurve::path>("path");
    c.Field<&ClipCurve::target>("target");
    c.Field<&ClipCurve::property>("property");
    c.Field<&ClipCurve::curve>("curve");
    c.Field<&ClipCurve::references>("references");
}

REGISTER(AnimationClip, Asset)
{
    c.Constructor<>();
    c.Field<&AnimationClip::length>("length");
    c.Field<&AnimationClip::frameRate>("frameRate");
    c.Field<&AnimationClip::loop>("loop");
    c.Field<&AnimationClip::legacy>("legacy");
    c.Field<&AnimationClip::curves>("curves", Marks::Content);
    c.Field<&AnimationClip::events>("events");
    c.Operation<&AnimationClip::AddEvent>("AddEvent");
}

[[maybe_unused]] static const bool s_kind = AssetKinds::Add<AnimationClip>(".anim");

void AnimationClip::AddEvent(ClipEvent event)
{
    auto after = std::upper_bound(events.begin(), events.end(), event.time,
                                  [](float time, const ClipEvent& other) { return time < other.time; });
    events.insert(after, std::move(event));
}

void AnimationClip::OnAfterRead()
{
    auto hasTime = [](const auto& one) { return std::isfinite(one.time); };
    auto hasNumbers = [](const CurveKey& key) { return std::isfinite(key.time) && std::isfinite(key.value); };
    for (const ClipEvent& event : events)
        if (!hasTime(event))
            throw std::runtime_error("The event \"" + event.functionName + "\" has no time");
    for (const ClipCurve& curve : curves)
        if (!std::ranges::all_of(curve.curve.keys, hasNumbers) ||
            !std::ranges::all_of(curve.references, hasTime))
            throw std::runtime_error("A key of \"" + curve.property + "\" has no time and value");

    auto byTime = [](const auto& a, const auto& b) { return a.time < b.time; };
    std::stable_sort(events.begin(), events.end(), byTime);
    float last = events.empty() ? 0 : events.back().time;
    for (ClipCurve& curve : curves)
    {
        std::stable_sort(curve.references.begin(), curve.references.end(), byTime);
        std::stable_sort(curve.curve.keys.begin(), curve.curve.keys.end(), byTime);
        last =
            std::max(last, curve.references.empty() ? curve.curve.duration() : curve.references.back().time);
    }
    if (!std::isfinite(length) || length < 0)
        throw std::runtime_error("A clip's length must be a number of seconds");
    if (length == 0) // left out
        length = last;
    CurvesChanged();
}

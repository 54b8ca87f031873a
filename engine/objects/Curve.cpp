/*
 * Evaluates keyframed curves, builds simple ones and registers the types. Evaluate brings a time
 * outside the keys back into their range, then finds the keys around it and blends them. Its
 * search needs keys sorted by time, which AddKey ensures; Linear and EaseInOut build through it,
 * and code that fills keys directly must keep the order itself.
 */
#include "engine/objects/Curve.h"

#include "engine/objects/Math.h"
#include "engine/objects/Register.h"

REGISTER_ENUM(CurveWrap)
{
    c.Value("Clamp", CurveWrap::Clamp);
    c.Value("Loop", CurveWrap::Loop);
    c.Value("PingPong", CurveWrap::PingPong);
}

REGISTER(CurveKey)
{
    c.Constructor<float, float>();
    c.Constructor<float, float, float, float>();
    c.Field<&CurveKey::time>("time");
    c.Field<&CurveKey::value>("value");
    c.Field<&CurveKey::inSlope>("inSlope");
    c.Field<&CurveKey::outSlope>("outSlope");
    c.Field<&CurveKey::inWeight>("inWeight");
    c.Field<&CurveKey::outWeight>("outWeight");
}

REGISTER(Curve)
{
    c.Field<&Curve::keys>("keys");
    c.Field<&Curve::preWrap>("preWrap");
    c.Field<&Curve::postWrap>("postWrap");
    c.Property<&Curve::length>("length");
    c.Operation<&Curve::Evaluate>("Evaluate");
    c.Operation<Overload<CurveKey>(&Curve::AddKey)>("AddKey");
    c.Operation<Overload<float, float>(&Curve::AddKey)>("AddKey");
    c.Operation<Overload<float, float, float, float>(&Curve::Linear)>("Linear");
    c.Operation<&Curve::EaseInOut>("EaseInOut");
}

namespace
{
float Wrapped(float time, float start, float end, CurveWrap wrap)
{
    float length = end - start;
    // Without a positive length there is no period to repeat: a single key at time 2 gives 2,
    // whatever the wrap.
    if (wrap == CurveWrap::Clamp || length <= 0)
        return std::clamp(time, start, end);
    return start + (wrap == CurveWrap::Loop ? Repeat(time - start, length) : PingPong(time - start, length));
}
} // namespace

float Curve::Evaluate(float time) const
{
    if (keys.empty())
        return 0;
    if (time < keys.front().time)
        time = Wrapped(time, keys.front().time, keys.back().time, preWrap);
    else if (time > keys.back().time)
        time = Wrapped(time, keys.front().time, keys.back().time, postWrap);

    // Finds the first key later than time, so at the time of an inner key that key becomes from
    // and t is 0.
    auto next = std::upper_bound(keys.begin(), keys.end(), time,
                                 [](float at, const CurveKey& key) { return at < key.time; });
    if (next == keys.begin())
        return next->value;
    const CurveKey& from = *(next - 1);
    if (next == keys.end())
        return from.value;
    float length = next->time - from.time;
    // An infinite slope means a step.
    if (!std::isfinite(from.outSlope) || !std::isfinite(next->inSlope))
        return from.value;
    // Slopes are per unit of time while t runs from 0 to 1, hence the factor length. With flat
    // tangents, values 0 and 10 and t = 0.25, the result is (0.1875 - 0.03125) * 10 = 1.5625.
    float t = (time - from.time) / length, t2 = t * t, t3 = t2 * t;
    return (2 * t3 - 3 * t2 + 1) * from.value + (t3 - 2 * t2 + t) * length * from.outSlope +
           (3 * t2 - 2 * t3) * next->value + (t3 - t2) * length * next->inSlope;
}

int Curve::AddKey(CurveKey key)
{
    auto at = std::lower_bound(keys.begin(), keys.end(), key.time,
                               [](const CurveKey& one, float time) { return one.time < time; });
    if (at != keys.end() && at->time == key.time)
        return -1;
    // Taken before insert, which may invalidate the iterator.
    auto index = static_cast<int>(at - keys.begin());
    keys.insert(at, key);
    return index;
}

Curve Curve::Linear(std::vector<std::pair<float, float>> points)
{
    Curve curve;
    for (auto [time, value] : points)
        curve.AddKey(time, value);
    // AddKey has sorted the points and refused repeated times, so the division is not by 0. Points
    // (0, 0) and (2, 4) give both facing tangents slope 2, which makes the cubic a straight line.
    for (std::size_t i = 1; i < curve.keys.size(); ++i)
    {
        CurveKey &from = curve.keys[i - 1], &to = curve.keys[i];
        from.outSlope = to.inSlope = (to.value - from.value) / (to.time - from.time);
    }
    return curve;
}

Curve Curve::Linear(float startTime, float startValue, float endTime, float endValue)
{
    return Linear({{startTime, startValue}, {endTime, endValue}});
}

Curve Curve::EaseInOut(float startTime, float startValue, float endTime, float endValue)
{
    // Flat tangents ease both ends. If the two times are equal, the second key is refused and the
    // curve stays at startValue.
    Curve curve;
    curve.AddKey(startTime, startValue);
    curve.AddKey(endTime, endValue);
    return curve;
}

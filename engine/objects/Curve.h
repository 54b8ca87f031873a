#pragma once

#include "engine/objects/Type.h"

/// Keyframe of a curve. Made from time and value alone it has flat tangents.
struct CurveKey
{
    float time = 0;
    float value = 0;
    float inSlope = 0;
    float outSlope = 0;
    float inWeight = 1.0f / 3; ///< stored, but not evaluated
    float outWeight = 1.0f / 3;

    REGISTERED_VALUE(CurveKey)
};

enum class CurveWrap : std::uint8_t
{
    Clamp,
    Loop,
    PingPong
};

/// Interpolates between keyframes, as cubic Hermite splines.
struct Curve
{
    std::vector<CurveKey> keys; ///< sorted by time
    CurveWrap preWrap = CurveWrap::Clamp;
    CurveWrap postWrap = CurveWrap::Clamp;

    REGISTERED_VALUE(Curve)

    /// 0 without keys.
    float Evaluate(float time) const;
    /// Inserts the key in order. Returns its index, or -1 when there is a key at that time already.
    int AddKey(CurveKey key);
    int AddKey(float time, float value) { return AddKey(CurveKey{time, value}); }
    int length() const { return static_cast<int>(keys.size()); }
    float duration() const { return keys.empty() ? 0 : keys.back().time; }

    /// Curve with straight lines through all points.
    static Curve Linear(std::vector<std::pair<float, float>> points);
    static Curve Linear(float startTime, float startValue, float endTime, float endValue);
    static Curve EaseInOut(float startTime, float startValue, float endTime, float endValue);
};

ENUMERATION(CurveWrap)

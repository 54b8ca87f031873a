/*
 * Does the arithmetic of vectors, boxes, angles and rotations, with angles in degrees. Nothing is
 * stored between calls: smoothing keeps its speed in a variable of the caller, who must pass the
 * same one each time. The functions build on each other, as angle differences do on Repeat and the
 * turning of vectors on rotations. Zero lengths, and in the interpolations values that are not
 * finite, get branches of their own, so that one bad value does not spread from frame to frame.
 */
#include "engine/objects/Math.h"

#include <algorithm>
#include <cmath>

#include <glm/ext/vector_float1.hpp>

bool Bounds::Contains(Vector3 point) const
{
    return glm::all(glm::lessThanEqual(glm::abs(point - center), extents));
}

bool Bounds::Intersects(const Bounds& other) const
{
    // Boxes that only touch count: centres 3 apart with extents 1 and 2 intersect.
    return glm::all(glm::lessThanEqual(glm::abs(other.center - center), extents + other.extents));
}

// A default box already contains the origin, so to enclose points alone, start from a box at the
// first point.
void Bounds::Encapsulate(Vector3 point)
{
    *this = FromMinMax(glm::min(min(), point), glm::max(max(), point));
}

void Bounds::Encapsulate(const Bounds& other)
{
    *this = FromMinMax(glm::min(min(), other.min()), glm::max(max(), other.max()));
}

namespace
{
constexpr float c_tiny = 1e-5f;

template <class V>
V NormalizedOf(V v)
{
    float length = glm::length(v);
    // A length that is no number fails the comparison too and gives zero.
    return length > c_tiny ? v / length : V(0);
}

// Moves like a critically damped spring. From 0 to 10 at rest, with smoothTime 1 and deltaTime
// 0.5, omega is 2, x is 1 and decay about 0.368; the result is about 2.63 and the new velocity
// about 7.37.
template <class V>
V SmoothDampOf(V current, V target, V& velocity, float smoothTime, float deltaTime, float maxSpeed)
{
    if (deltaTime <= 0)
        return current;
    if (!std::isfinite(glm::length(velocity))) // after an absurd target, which would hold it for ever
        velocity = V(0);
    // Keeps omega finite for a smoothTime of zero or less.
    smoothTime = std::max(smoothTime, 0.0001f);
    float omega = 2 / smoothTime;
    float x = omega * deltaTime;
    // Approximates exp(-x) by a polynomial: at x = 1 the divisor is 2.715, close to e.
    float decay = 1 / (1 + x + 0.48f * x * x + 0.235f * x * x * x);
    V change = current - target;
    V goal = target;
    // Limits speed by shortening the gap that the spring feels. The target moves nearer
    // accordingly, while `goal` keeps the real one for the test at the end.
    if (float length = glm::length(change), most = maxSpeed * smoothTime; length > most)
        change *= most / length;
    target = current - change;
    V step = (velocity + omega * change) * deltaTime;
    velocity = (velocity - omega * step) * decay;
    V result = target + (change + step) * decay;
    // Positive when the result lies beyond the goal as seen from the start; it then stops exactly
    // there.
    if (glm::dot(goal - current, result - goal) > 0)
    {
        velocity = V(0);
        return goal;
    }
    return result;
}
} // namespace

Vector3 Normalized(Vector3 v)
{
    return NormalizedOf(v);
}
Vector2 Normalized(Vector2 v)
{
    return NormalizedOf(v);
}

bool NearlyEqual(Vector3 a, Vector3 b)
{
    return glm::dot(a - b, a - b) < 1e-10f;
}
bool NearlyEqual(Vector2 a, Vector2 b)
{
    return glm::dot(a - b, a - b) < 1e-10f;
}
bool IsFinite(Vector3 v)
{
    return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z);
}

float Clamp01(float value)
{
    return value > 0 ? std::min(value, 1.0f) : 0; // also what is no number
}

// What approaches a value little by little must find its way back from infinity, and from what is no number.

float Lerp(float a, float b, float t)
{
    t = Clamp01(t);
    const float value = a + (b - a) * t;
    // From infinity to 1 at t = 0.5 the sum is infinity minus infinity, which is no number, so the
    // result is 1. At t = 0 it stays `a`.
    return !std::isnan(value) ? value : t > 0 ? b : a;
}
Vector3 Lerp(Vector3 a, Vector3 b, float t)
{
    return {Lerp(a.x, b.x, t), Lerp(a.y, b.y, t), Lerp(a.z, b.z, t)};
}

Color Lerp(Color a, Color b, float t)
{
    return {Lerp(a.r, b.r, t), Lerp(a.g, b.g, t), Lerp(a.b, b.b, t), Lerp(a.a, b.a, t)};
}

float MoveTowards(float current, float target, float maxDelta)
{
    const float way = target - current;
    // A start that is not finite could never get nearer by steps, so it jumps to the target.
    return std::abs(way) <= maxDelta || !std::isfinite(current) ? target
                                                                : current + std::copysign(maxDelta, way);
}

Vector3 MoveTowards(Vector3 current, Vector3 target, float maxDelta)
{
    const float distance = glm::length(target - current);
    // The test for 0 matters when maxDelta is negative: the first test then fails, and the
    // division would be by zero.
    return distance <= maxDelta || distance == 0 || !IsFinite(current)
               ? target
               : current + (target - current) * (maxDelta / distance);
}

float Repeat(float value, float length)
{
    // Rounding down handles negative values: -30 with length 360 gives 330.
    float result = value - std::floor(value / length) * length;
    return result >= length || result < 0 ? 0 : result; // rounding may reach the end itself
}

float PingPong(float value, float length)
{
    // Rises to `length` and falls back: 5 with length 3 gives 1.
    return length - std::abs(Repeat(value, length * 2) - length);
}

float DeltaAngle(float from, float to)
{
    // From 350 to 10 the remainder of -340 is 20; the other way it is 340, which becomes -20. A
    // half turn gives 180, never -180.
    float delta = Repeat(to - from, 360);
    return delta > 180 ? delta - 360 : delta;
}

float LerpAngle(float a, float b, float t)
{
    // The result is not wrapped: halfway from 350 to 10 is 360.
    return a + DeltaAngle(a, b) * Clamp01(t);
}

Quaternion AngleAxis(float degrees, Vector3 axis)
{
    Vector3 unit = Normalized(axis);
    return unit == c_zero ? c_identity : glm::angleAxis(glm::radians(degrees), unit);
}

Quaternion FromEuler(Vector3 degrees)
{
    Vector3 half = glm::radians(degrees) / 2.0f;
    // The quaternion constructor takes w first. The product below applies its right factor first,
    // so roll acts before pitch and yaw when seen in fixed axes.
    Quaternion yaw(std::cos(half.y), 0, std::sin(half.y), 0);
    Quaternion pitch(std::cos(half.x), std::sin(half.x), 0, 0);
    Quaternion roll(std::cos(half.z), 0, 0, std::sin(half.z));
    return yaw * pitch * roll;
}

Quaternion FromEuler(float x, float y, float z)
{
    return FromEuler(Vector3(x, y, z));
}

Vector3 ToEuler(Quaternion q)
{
    q = glm::normalize(q);
    // The angles are read from where the axes end up. This must match the order in FromEuler.
    Vector3 forward = q * c_forward, right = q * c_right, up = q * c_up;
    float level = std::hypot(forward.x, forward.z);
    Vector3 radians(std::atan2(-forward.y, level), 0, 0);
    if (level > 3e-4f)
    {
        radians.y = std::atan2(forward.x, forward.z);
        // Both heights carry the same factor, the cosine of the pitch, which cancels out. Near
        // vertical it vanishes, hence the branch.
        radians.z = std::atan2(right.y, up.y);
    }
    else // Straight up or down, yaw and roll turn about the same axis: all of it counts as yaw.
        radians.y = std::atan2(-right.z, right.x);
    Vector3 degrees = glm::degrees(radians);
    for (int i = 0; i < 3; ++i)
    {
        // A hair below zero means zero, not 360.
        if (std::abs(degrees[i]) < 1e-5f)
            degrees[i] = 0;
        // A pitch of -30 comes out as 330.
        degrees[i] = Repeat(degrees[i], 360);
    }
    return degrees;
}

Quaternion LookRotation(Vector3 forward, Vector3 up)
{
    Vector3 z = Normalized(forward);
    if (z == c_zero)
        return c_identity;
    Vector3 x = Normalized(glm::cross(up, z));
    // With `forward` along `up` no sideways axis is defined, so the shortest turn from z decides
    // the roll.
    if (x == c_zero)
        return FromToRotation(c_forward, z);
    return glm::normalize(glm::quat_cast(glm::mat3(x, glm::cross(z, x), z)));
}

Quaternion FromToRotation(Vector3 from, Vector3 to)
{
    from = Normalized(from);
    to = Normalized(to);
    if (from == c_zero || to == c_zero)
        return c_identity;
    float cosine = glm::dot(from, to);
    // Here both the cross product and 1 + cosine are nearly zero, too little to normalise.
    if (cosine < -0.999999f)
    {
        // Opposite directions: any axis across will do.
        Vector3 axis = glm::cross(c_up, from);
        if (glm::length(axis) < c_tiny)
            axis = glm::cross(c_right, from);
        return AngleAxis(180, axis);
    }
    Vector3 axis = glm::cross(from, to);
    // Normalising this halves the angle without trigonometry: for 90 degrees w is 1 / sqrt(2), the
    // cosine of 45.
    return glm::normalize(Quaternion(1 + cosine, axis.x, axis.y, axis.z));
}

Quaternion Lerp(Quaternion a, Quaternion b, float t)
{
    t = Clamp01(t);
    // A quaternion and its negative are the same rotation; the nearer one gives the shorter arc.
    if (glm::dot(a, b) < 0)
        b = -b;
    const Quaternion value = glm::normalize(a * (1 - t) + b * t);
    return std::isfinite(value.w) || t <= 0 ? value : b;
}

Quaternion Slerp(Quaternion a, Quaternion b, float t)
{
    const Quaternion value = glm::slerp(a, b, Clamp01(t));
    return std::isfinite(value.w) || t <= 0 ? value : b;
}

Vector3 Slerp(Vector3 a, Vector3 b, float t)
{
    t = Clamp01(t);
    float lengthA = glm::length(a), lengthB = glm::length(b);
    if (lengthA < c_tiny || lengthB < c_tiny)
        return Lerp(a, b, t);
    Quaternion turn = Slerp(c_identity, FromToRotation(a, b), t);
    // Direction and length go separately: halfway from (2, 0, 0) to (0, 0, 4) the length is 3, at
    // 45 degrees.
    return turn * (a / lengthA) * Lerp(lengthA, lengthB, t);
}

float Angle(Quaternion a, Quaternion b)
{
    // The sign is dropped since both signs mean the same rotation, and the limit of 1 keeps
    // rounding from making acos fail. Angles below about 0.16 degrees read as 0.
    float dot = std::min(std::abs(glm::dot(a, b)), 1.0f);
    return dot > 0.999999f ? 0 : glm::degrees(2 * std::acos(dot));
}

float Angle(Vector3 a, Vector3 b)
{
    float lengths = std::sqrt(glm::dot(a, a) * glm::dot(b, b));
    // Rounding may put the cosine slightly outside -1 to 1, where acos has no value.
    return lengths < 1e-15f ? 0 : glm::degrees(std::acos(std::clamp(glm::dot(a, b) / lengths, -1.0f, 1.0f)));
}

float SignedAngle(Vector3 from, Vector3 to, Vector3 axis)
{
    // Positive from z to x about y, like a yaw. Only the side that `axis` points to matters, not
    // its length.
    return glm::dot(axis, glm::cross(from, to)) < 0 ? -Angle(from, to) : Angle(from, to);
}

float SmoothDamp(float current, float target, float& velocity, float smoothTime, float deltaTime,
                 float maxSpeed)
{
    // A vector of one component lets a plain number use the same template, which needs length and
    // dot.
    glm::vec1 speed(velocity);
    float result =
        SmoothDampOf(glm::vec1(current), glm::vec1(target), speed, smoothTime, deltaTime, maxSpeed).x;
    velocity = speed.x;
    return result;
}

Vector3 SmoothDamp(Vector3 current, Vector3 target, Vector3& velocity, float smoothTime, float deltaTime,
                   float maxSpeed)
{
    return SmoothDampOf(current, target, velocity, smoothTime, deltaTime, maxSpeed);
}

Vector2 SmoothDamp(Vector2 current, Vector2 target, Vector2& velocity, float smoothTime, float deltaTime,
                   float maxSpeed)
{
    return SmoothDampOf(current, target, velocity, smoothTime, deltaTime, maxSpeed);
}

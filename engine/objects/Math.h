#pragma once

#include "engine/objects/Type.h"

#include <glm/glm.hpp>
#include <glm/gtc/quaternion.hpp>

// Axes: y up, z forward, x right, left-handed. A yaw of 90 degrees turns +z to +x.

using Vector2 = glm::vec2;
using Vector3 = glm::vec3;
using Vector4 = glm::vec4;
using Quaternion = glm::quat;
using Matrix4 = glm::mat4;

/// Red, green, blue and alpha, 0 to 1.
struct Color
{
    float r = 0, g = 0, b = 0, a = 1;
    friend bool operator==(const Color&, const Color&) = default;
};

constexpr Color c_white{1, 1, 1, 1};
constexpr Color c_black{0, 0, 0, 1};
constexpr Color c_clear{0, 0, 0, 0};

/// Rectangle from its lower left corner, or its upper left one where the y axis points down.
struct Rect
{
    float x = 0, y = 0, width = 0, height = 0;

    Vector2 min() const { return {x, y}; }
    Vector2 max() const { return {x + width, y + height}; }
    Vector2 size() const { return {width, height}; }
    Vector2 center() const { return {x + width / 2, y + height / 2}; }
    /// Includes the lower and left edges, excludes the upper and right ones.
    bool Contains(Vector2 point) const
    {
        return point.x >= x && point.y >= y && point.x < x + width && point.y < y + height;
    }
    friend bool operator==(const Rect&, const Rect&) = default;
};

/// Axis-aligned bounding box.
struct Bounds
{
    Vector3 center{0};
    Vector3 extents{0}; ///< half the size

    REGISTERED_VALUE(Bounds)

    Vector3 min() const { return center - extents; }
    Vector3 max() const { return center + extents; }
    Vector3 size() const { return extents * 2.0f; }
    void setSize(Vector3 size) { extents = size / 2.0f; }
    /// Includes the faces.
    bool Contains(Vector3 point) const;
    bool Intersects(const Bounds& other) const;
    void Encapsulate(Vector3 point);
    void Encapsulate(const Bounds& other);
    static Bounds FromMinMax(Vector3 min, Vector3 max) { return {(min + max) / 2.0f, (max - min) / 2.0f}; }
    friend bool operator==(const Bounds&, const Bounds&) = default;
};

struct Ray
{
    Vector3 origin{0};
    Vector3 direction{0, 0, 1};

    REGISTERED_VALUE(Ray)

    Vector3 GetPoint(float distance) const { return origin + direction * distance; }
};

template <>
const Class& ClassOf<Vector2>();
template <>
const Class& ClassOf<Vector3>();
template <>
const Class& ClassOf<Vector4>();
template <>
const Class& ClassOf<Quaternion>();
template <>
const Class& ClassOf<Color>();
template <>
const Class& ClassOf<Rect>();
template <>
const Class& ClassOf<Matrix4>();

namespace detail
{
template <class T>
struct VectorInfo
{
    static constexpr Type type = MakeType<T>(Kind::Vector, &ClassOf<T>);
};
} // namespace detail

template <>
struct TypeInfo<Vector2> : detail::VectorInfo<Vector2>
{
};
template <>
struct TypeInfo<Vector3> : detail::VectorInfo<Vector3>
{
};
template <>
struct TypeInfo<Vector4> : detail::VectorInfo<Vector4>
{
};
template <>
struct TypeInfo<Quaternion> : detail::VectorInfo<Quaternion>
{
};
template <>
struct TypeInfo<Color> : detail::VectorInfo<Color>
{
};
template <>
struct TypeInfo<Rect> : detail::VectorInfo<Rect>
{
};

constexpr Vector3 c_zero{0, 0, 0};
constexpr Vector3 c_one{1, 1, 1};
constexpr Vector3 c_up{0, 1, 0};
constexpr Vector3 c_forward{0, 0, 1};
constexpr Vector3 c_right{1, 0, 0};
constexpr Quaternion c_identity{1, 0, 0, 0};

/// Unit vector; zero for lengths up to 1e-5.
Vector3 Normalized(Vector3 v);
Vector2 Normalized(Vector2 v);
/// Equal within a tolerance: the squared distance is below 1e-10.
bool NearlyEqual(Vector3 a, Vector3 b);
bool NearlyEqual(Vector2 a, Vector2 b);
bool IsFinite(Vector3 v);

float Clamp01(float value);
float Lerp(float a, float b, float t);
Vector3 Lerp(Vector3 a, Vector3 b, float t);
Color Lerp(Color a, Color b, float t);
float MoveTowards(float current, float target, float maxDelta);
Vector3 MoveTowards(Vector3 current, Vector3 target, float maxDelta);
/// Difference of two angles, from -180 to 180 degrees.
float DeltaAngle(float from, float to);
float LerpAngle(float a, float b, float t);
/// Remainder in [0, length), also for negative values.
float Repeat(float value, float length);
float PingPong(float value, float length);

/// Rotation from Euler angles: yaw, then pitch, then roll, about the object's own axes.
Quaternion FromEuler(Vector3 degrees);
Quaternion FromEuler(float x, float y, float z);
/// Euler angles in degrees, in [0, 360).
Vector3 ToEuler(Quaternion rotation);
Quaternion AngleAxis(float degrees, Vector3 axis);
/// Rotation that turns z to `forward`; identity for a zero vector.
Quaternion LookRotation(Vector3 forward, Vector3 up = c_up);
Quaternion FromToRotation(Vector3 from, Vector3 to);
/// Normalised linear interpolation along the shorter arc; `t` is clamped to 0..1.
Quaternion Lerp(Quaternion a, Quaternion b, float t);
Quaternion Slerp(Quaternion a, Quaternion b, float t);
/// Spherical interpolation of vectors; linear when one of them is zero.
Vector3 Slerp(Vector3 a, Vector3 b, float t);
/// Degrees between two rotations or directions.
float Angle(Quaternion a, Quaternion b);
float Angle(Vector3 a, Vector3 b);
float SignedAngle(Vector3 from, Vector3 to, Vector3 axis);

/// Critically damped smoothing towards a target. It never overshoots.
float SmoothDamp(float current, float target, float& velocity, float smoothTime, float deltaTime,
                 float maxSpeed = INFINITY);
Vector3 SmoothDamp(Vector3 current, Vector3 target, Vector3& velocity, float smoothTime, float deltaTime,
                   float maxSpeed = INFINITY);
Vector2 SmoothDamp(Vector2 current, Vector2 target, Vector2& velocity, float smoothTime, float deltaTime,
                   float maxSpeed = INFINITY);

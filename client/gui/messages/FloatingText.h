#pragma once

#include "engine/objects/Curve.h"
#include "engine/objects/SceneObject.h"

namespace XGUI
{

enum class FloatDirection : std::int32_t
{
    Up = 1,
    Down = 2,
    Left = 3,
    Right = 4,
    LeftUp = 5,
    RightUp = 6,
    LeftDown = 7,
    RightDown = 8
};

/// Style of floating texts, such as damage, healing and gains. Base of classes that content sets up.
struct FloatStyle
{
    Curve speedCurve = Curve::Linear(0, 0, 3, 40); ///< over the age of a text in seconds
    float floatSpeed = 20;                         ///< factor for the curve
    float moveSpeed = 0;                           ///< last result of both
    bool followsAnchor = true;          ///< otherwise a text stays at the first position of its anchor
    Vector3 offsetFrom{0}, offsetTo{0}; ///< range of the random offset from the anchor
    float fadeDelay = 0;                ///< in seconds
    float fadeSpeed = 0;                ///< in hundredths per second
    std::int32_t fontSize = 50;
    float quickness = 0;           ///< initial vertical speed
    float quicknessGrowth = 0;     ///< per second
    float maxAside = 1, maxUp = 1; ///< upper limits of a text's random speed factors; 1 for equal speeds

    /// Font size for a ratio, rounded half to even.
    std::int32_t SizeOf(float ratio) const;
};

/// Floating text in motion. Its position is that of the anchor on the screen plus `way`.
struct FloatingText
{
    Ref<Transform> anchor;
    Vector3 place{0}; ///< last position of the anchor
    Vector3 offset{0};
    FloatDirection direction = FloatDirection::Up;
    double startTime = 0;
    float alpha = 1;
    Vector2 way{0}; ///< distance covered, in units of the interface
    float quickness = 0;
    float paceAside = 1, paceUp = 1;

    void Begin(const FloatStyle& style, Transform* at, FloatDirection to, double now);
    /// World position of the anchor, without the offset. Keeps the last one when the anchor is hidden or destroyed.
    Vector3 Origin(const FloatStyle& style);
    /// False once it has faded out.
    bool Fade(const FloatStyle& style, float seconds, double now);
    /// Distance for a frame, without the text's speed factors.
    float StepOf(FloatStyle& style, float seconds, double now);
    /// Moves it in its direction, sideways by an additional distance.
    void Move(float step, float furtherAside = 0);
};

} // namespace XGUI

ENUMERATION(XGUI::FloatDirection)

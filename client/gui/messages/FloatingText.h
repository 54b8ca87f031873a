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

/// How the texts of one kind float off: damage, healing, gains. Classes that content sets up take it in as a base.
struct FloatStyle
{
    Curve speedCurve = Curve::Linear(0, 0, 3, 40); ///< over a text's age in seconds
    float floatSpeed = 20;                         ///< what the curve is multiplied by
    float moveSpeed = 0;                           ///< the two together, as last worked out
    bool followsAnchor = true;                     ///< else a text stays where its anchor was at first
    Vector3 offsetFrom{0}, offsetTo{0};            ///< bounds of a text's own place beside its anchor
    float fadeDelay = 0;                           ///< seconds
    float fadeSpeed = 0;                           ///< hundredths a second
    std::int32_t fontSize = 50;
    float quickness = 0;           ///< with which a text begins to rise or fall
    float quicknessGrowth = 0;     ///< a second
    float maxAside = 1, maxUp = 1; ///< bounds of a text's own pace; 1 is the same for all

    /// The nearest whole one, halves to even.
    std::int32_t SizeOf(float ratio) const;
};

/// A text on its way. Whoever shows it puts it at the anchor's place in the interface plus `way`.
struct FloatingText
{
    Ref<Transform> anchor;
    Vector3 place{0}; ///< its anchor's, as last followed
    Vector3 offset{0};
    FloatDirection direction = FloatDirection::Up;
    double startTime = 0;
    float alpha = 1;
    Vector2 way{0}; ///< that it has come, in units of the interface
    float quickness = 0;
    float paceAside = 1, paceUp = 1;

    void Begin(const FloatStyle& style, Transform* at, FloatDirection to, double now);
    /// The point in the world that it floats over, without its offset. It stays when what it follows is put away.
    Vector3 Origin(const FloatStyle& style);
    /// False once it has faded away.
    bool Fade(const FloatStyle& style, float seconds, double now);
    /// How far a frame takes it, before its own pace.
    float StepOf(FloatStyle& style, float seconds, double now);
    /// Takes the step in its direction; what goes aside goes so much further.
    void Move(float step, float furtherAside = 0);
};

} // namespace XGUI

ENUMERATION(XGUI::FloatDirection)

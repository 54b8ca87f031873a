#pragma once

#include "engine/objects/Math.h"

#include <span>

/// Lines and boxes for debugging. They are stored for their duration, but only drawn while
/// drawing is switched on.
class DebugDraw
{
public:
    REGISTERED_VALUE(DebugDraw)

    struct Shape
    {
        Vector3 from{0}; ///< or the centre of a box
        Vector3 to{0};   ///< or the size of a box
        Color color = c_white;
        double until = 0; ///< game time
        bool isBox = false;
    };

    /// Adds a line for this frame, or for a duration in seconds.
    static void Line(Vector3 from, Vector3 to, Color color = c_white, float duration = 0);
    static void Ray(Vector3 from, Vector3 direction, Color color = c_white, float duration = 0);
    static void Box(Vector3 center, Vector3 size, Color color = c_white, float duration = 0);
    /// Adds a horizontal circle.
    static void Ring(Vector3 center, float radius, Color color = c_white, float duration = 0);

    static std::span<const Shape> shapes();
    static inline bool isShown = false;

    /// Draws the shapes with the current camera.
    static void Draw();
    /// Removes expired shapes.
    static void EndFrame();
    static void Clear();
};

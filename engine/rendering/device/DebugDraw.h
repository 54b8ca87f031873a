#pragma once

#include "engine/objects/Math.h"

#include <span>

/// Lines and boxes for whoever looks for a fault. They stay in a list for their time; nothing shows them unless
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

    /// For this frame, or for so many seconds.
    static void Line(Vector3 from, Vector3 to, Color color = c_white, float duration = 0);
    static void Ray(Vector3 from, Vector3 direction, Color color = c_white, float duration = 0);
    static void Box(Vector3 center, Vector3 size, Color color = c_white, float duration = 0);
    /// A circle that lies flat.
    static void Ring(Vector3 center, float radius, Color color = c_white, float duration = 0);

    static std::span<const Shape> shapes();
    static inline bool isShown = false;

    /// Shows the shapes in the picture of the camera that is drawing.
    static void Draw();
    /// Drops those whose time is over.
    static void EndFrame();
    static void Clear();
};

#pragma once

#include "engine/ui/RectTransform.h"

class Camera;

/// Converts between screen pixels and positions, as a camera sees them. Without one, world units are pixels.
class ScreenPoints
{
public:
    REGISTERED_VALUE(ScreenPoints)

    static Ray ToRay(Vector2 screen, Camera* camera);
    static Vector2 FromWorld(Vector3 world, Camera* camera);

    /// Projects a screen point onto the plane of the rectangle. False when the ray does not meet it.
    static bool ToLocal(const RectTransform& rect, Vector2 screen, Camera* camera, Vector2& local);
    static bool ToWorld(const RectTransform& rect, Vector2 screen, Camera* camera, Vector3& world);
    static bool IsInside(const RectTransform& rect, Vector2 screen, Camera* camera);

    /// The same for a ray, which can serve many rectangles.
    static bool ToLocal(const RectTransform& rect, const Ray& ray, Vector2& local);
};

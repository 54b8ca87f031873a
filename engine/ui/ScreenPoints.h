#pragma once

#include "engine/ui/RectTransform.h"

class Camera;

/// Between pixels of the screen and rectangles, as a camera sees them. Without a camera, world units are pixels.
class ScreenPoints
{
public:
    REGISTERED_VALUE(ScreenPoints)

    static Ray ToRay(Vector2 screen, Camera* camera);
    static Vector2 FromWorld(Vector3 world, Camera* camera);

    /// Where the point meets the plane of the rectangle. False when the ray runs along it or away from it.
    static bool ToLocal(const RectTransform& rect, Vector2 screen, Camera* camera, Vector2& local);
    static bool ToWorld(const RectTransform& rect, Vector2 screen, Camera* camera, Vector3& world);
    static bool IsInside(const RectTransform& rect, Vector2 screen, Camera* camera);

    /// The same for a ray that serves many rectangles.
    static bool ToLocal(const RectTransform& rect, const Ray& ray, Vector2& local);
};

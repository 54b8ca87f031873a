/*
 * Converts between screen pixels, world positions and a rectangle's local space. Screen points
 * become a ray first, and the ray version of ToLocal intersects it with the rectangle's plane;
 * ToWorld and IsInside build on its result.
 */
#include "engine/ui/ScreenPoints.h"

#include "engine/objects/Register.h"
#include "engine/rendering/camera/Camera.h"

REGISTER(ScreenPoints)
{
    c.Operation<&ScreenPoints::FromWorld>("FromWorld");
    c.Operation<Overload<const RectTransform&, Vector2, Camera*, Vector2&>(&ScreenPoints::ToLocal)>(
        "ToLocal");
    c.Operation<&ScreenPoints::ToWorld>("ToWorld");
    c.Operation<&ScreenPoints::IsInside>("IsInside");
}

Ray ScreenPoints::ToRay(Vector2 screen, Camera* camera)
{
    if (camera)
        return camera->ScreenPointToRay({screen, 0});
    // ToLocal rejects planes behind the origin, so the ray starts well back from the pixel.
    return {{screen, -1000}, c_forward};
}

Vector2 ScreenPoints::FromWorld(Vector3 world, Camera* camera)
{
    return Vector2(camera ? camera->WorldToScreenPoint(world) : world);
}

bool ScreenPoints::ToLocal(const RectTransform& rect, const Ray& ray, Vector2& local)
{
    // The point that is both on the ray and on the rectangle's plane, in the axes of either.
    const Matrix4& place = rect.localToWorld();
    Vector3 right(place[0]), up(place[1]), towards = ray.origin - Vector3(place[3]);
    Vector3 normal = glm::cross(right, up);
    float across = glm::dot(ray.direction, normal), area = glm::dot(normal, normal);
    // Rejects rectangles scaled to nothing and rays almost parallel to the plane. The root of the
    // area is the normal's length, which makes the limit independent of the rectangle's scale.
    if (area <= 0 || std::abs(across) < 1e-6f * std::sqrt(area))
        return false;
    float distance = -glm::dot(towards, normal) / across;
    if (distance < 0)
        return false;
    towards += ray.direction * distance;
    // The axes keep their scale, and dividing by the area takes it out: at a scale of 2, a point
    // 10 world units to the right has a local x of 5.
    local = {glm::dot(glm::cross(towards, up), normal) / area,
             glm::dot(glm::cross(right, towards), normal) / area};
    return true;
}

bool ScreenPoints::ToLocal(const RectTransform& rect, Vector2 screen, Camera* camera, Vector2& local)
{
    return ToLocal(rect, ToRay(screen, camera), local);
}

bool ScreenPoints::ToWorld(const RectTransform& rect, Vector2 screen, Camera* camera, Vector3& world)
{
    Vector2 local;
    if (!ToLocal(rect, screen, camera, local))
        return false;
    world = rect.TransformPoint({local, 0});
    return true;
}

bool ScreenPoints::IsInside(const RectTransform& rect, Vector2 screen, Camera* camera)
{
    Vector2 local;
    return ToLocal(rect, screen, camera, local) && rect.rect().Contains(local);
}

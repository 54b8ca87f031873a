/*
 * Clips a view at any plane by changing its projection, and uses this to show only what lies below
 * a surface.
 */
#include "engine/rendering/camera/RefractionView.h"

View RefractionView(const View& view, Vector3 middle, Vector3 up, int layers)
{
    View below = view;
    below.cullingMask = view.cullingMask & layers;
    constexpr float c_above = 0.3f; // waves look a little beyond the shore
    // With `up` along y and the middle at height 10, points up to height 10.3 remain.
    SetObliqueNearPlane(below, {-up, glm::dot(up, middle) + c_above});
    return below;
}

void SetObliqueNearPlane(View& view, const Plane& plane)
{
    Matrix4 projection = view.camera->projection();
    // Taken from the unchanged projection, so the far plane used for culling stays the camera's
    // own.
    view.frustum = FrustumOf(projection * view.worldToCamera);
    constexpr int c_near = 4;
    view.frustum[c_near] = plane;
    const Vector4 seen =
        glm::transpose(glm::inverse(view.worldToCamera)) * Vector4(plane.normal, plane.distance);
    const Vector4 corner = glm::inverse(projection) * Vector4(glm::sign(seen.x), glm::sign(seen.y), 1, 1);
    const Matrix4 rows = glm::transpose(projection);
    // The scale makes the far plane, which tilts along with the near one, still pass through
    // `corner`.
    const Vector4 nearPlane = seen * (2 * glm::dot(rows[3], corner) / glm::dot(seen, corner)) - rows[3];
    for (int i = 0; i < 4; ++i)
        projection[i][2] = nearPlane[i];
    view.worldToClip = projection * view.worldToCamera;
}

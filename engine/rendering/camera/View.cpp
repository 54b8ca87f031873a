#include "engine/rendering/camera/View.h"

#include "engine/device/Screen.h"
#include "engine/rendering/camera/Camera.h"

#include <glm/gtc/matrix_transform.hpp>

View::View(Camera& from)
    : camera(&from)
    , width(from.pixelWidth())
    , height(from.pixelHeight())
    , worldToCamera(from.worldToCamera())
    , worldToClip(from.projection() * worldToCamera)
    , eye(from.transform()->position())
    , frustum(FrustumOf(worldToClip))
    , cullingMask(from.cullingMask)
{
}

View View::Mirrored(Vector3 middle, Vector3 up, int layers) const
{
    View view = *this;
    const float away = glm::dot(up, middle);
    const Matrix4 turn(glm::mat3(1) - 2.0f * glm::outerProduct(up, up));
    view.worldToCamera = worldToCamera * glm::translate(Matrix4(1), 2 * away * up) * turn;
    view.eye = eye - 2 * (glm::dot(up, eye) - away) * up;
    view.isMirrored = !isMirrored;
    view.cullingMask = cullingMask & layers;
    constexpr float c_above = 0.05f; // or the mirror would cover the picture itself
    view.ClipAt({up, -away - c_above});
    return view;
}

View View::Below(Vector3 middle, Vector3 up, int layers) const
{
    View view = *this;
    view.isBelow = true;
    view.cullingMask = cullingMask & layers;
    constexpr float c_above = 0.3f; // waves look a little beyond the shore
    view.ClipAt({-up, glm::dot(up, middle) + c_above});
    return view;
}

void View::ClipAt(const Plane& plane)
{
    // In the camera's space it takes the place of the near one.
    Matrix4 projection = camera->projection();
    frustum = FrustumOf(projection * worldToCamera);
    constexpr int c_near = 4;
    frustum[c_near] = plane;
    const Vector4 seen = glm::transpose(glm::inverse(worldToCamera)) * Vector4(plane.normal, plane.distance);
    const Vector4 corner = glm::inverse(projection) * Vector4(glm::sign(seen.x), glm::sign(seen.y), 1, 1);
    const Matrix4 rows = glm::transpose(projection);
    const Vector4 nearPlane = seen * (2 * glm::dot(rows[3], corner) / glm::dot(seen, corner)) - rows[3];
    for (int i = 0; i < 4; ++i)
        projection[i][2] = nearPlane[i];
    worldToClip = projection * worldToCamera;
}

View View::Overlay()
{
    constexpr float c_depth = 10000; // elements of an overlay may lean out of its plane
    View view;
    view.width = Screen::width();
    view.height = Screen::height();
    view.worldToClip = glm::orthoLH_NO(0.0f, float(view.width), 0.0f, float(view.height), -c_depth, c_depth);
    view.frustum = FrustumOf(view.worldToClip);
    return view;
}

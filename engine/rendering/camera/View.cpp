/*
 * Builds the views to draw: a camera's own, its image in a mirror and the overlay of the screen.
 */
#include "engine/rendering/camera/View.h"

#include "engine/device/Screen.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/rendering/camera/RefractionView.h"

#include <glm/gtc/matrix_transform.hpp>

// Members are initialised in the order of their declaration in View: worldToClip needs
// worldToCamera, and frustum needs worldToClip.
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
    // `up` must have length 1. With a mirror at height 1, an eye at height 3 goes to 3 - 2 * (3 -
    // 1) = -1.
    view.eye = eye - 2 * (glm::dot(up, eye) - away) * up;
    view.isMirrored = !isMirrored;
    view.cullingMask = cullingMask & layers;

    constexpr float c_above = 0.05f; // or the mirror would cover the picture itself
    // Must come after the change of worldToCamera, from which it computes frustum and worldToClip.
    // Until then both are those of the unmirrored view.
    SetObliqueNearPlane(view, {up, -away - c_above});
    return view;
}

View View::Overlay()
{
    constexpr float c_depth = 10000; // elements of an overlay may lean out of its plane
    // worldToCamera stays the identity, so DepthOf gives the z of a point.
    View view;
    view.width = Screen::width();
    view.height = Screen::height();
    view.worldToClip = glm::orthoLH_NO(0.0f, float(view.width), 0.0f, float(view.height), -c_depth, c_depth);
    view.frustum = FrustumOf(view.worldToClip);
    return view;
}

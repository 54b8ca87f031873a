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
    , frustum(FrustumOf(worldToClip))
    , cullingMask(from.cullingMask)
{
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

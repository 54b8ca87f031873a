#pragma once

#include "engine/rendering/camera/View.h"

/// What the view's camera sees of these layers below a surface that stands there and faces along `up`.
View RefractionView(const View& view, Vector3 middle, Vector3 up, int layers);

/// Takes the place of the near plane, so that nothing shows that lies on its other side. The eye is there.
void SetObliqueNearPlane(View& view, const Plane& plane);

#pragma once

#include "engine/rendering/camera/View.h"

/// View of some layers below a surface that faces along `up`, as seen through it.
View RefractionView(const View& view, Vector3 middle, Vector3 up, int layers);

/// Replaces the near plane, so that nothing beyond the given plane is drawn. The eye stays.
void SetObliqueNearPlane(View& view, const Plane& plane);

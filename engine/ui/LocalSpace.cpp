#include "engine/ui/LocalSpace.h"

/// From the space of an ancestor, or from the world, to that of the transform.
static Vector3 Descend(Vector3 point, const Transform* above, const Transform* to)
{
    if (to == above)
        return point;
    point = Descend(point, above, to->parent()) - to->localPosition();
    point = glm::inverse(to->localRotation()) * point;
    const Vector3 scale = to->localScale();
    for (int i = 0; i < 3; ++i)
        point[i] = scale[i] == 0 ? 0 : point[i] / scale[i];
    return point;
}

Vector3 ConvertPoint(Vector3 point, const Transform& from, const Transform& to)
{
    const Transform* at = &from;
    for (; at && !to.IsChildOf(at); at = at->parent())
        point = at->localPosition() + at->localRotation() * (at->localScale() * point);
    return Descend(point, at, &to);
}

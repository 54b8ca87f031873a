/*
 * Takes the planes of a view frustum from a matrix and tests bounds against them. The tests look
 * at one plane at a time, so a shape outside but near a corner may still pass.
 */
#include "engine/rendering/camera/Frustum.h"

#include "engine/objects/Register.h"

REGISTER(Plane)
{
    c.Constructor<Vector3, float>();
    c.Field<&Plane::normal>("normal");
    c.Field<&Plane::distance>("distance");
    c.Operation<&Plane::DistanceTo>("DistanceTo");
}

Frustum FrustumOf(const Matrix4& worldToClip)
{
    Matrix4 rows = glm::transpose(worldToClip);
    // Clip space holds points with -w <= x <= w, likewise for y and z. The left plane, for
    // example, is w + x >= 0.
    Vector4 planes[6] = {rows[3] + rows[0], rows[3] - rows[0], rows[3] + rows[1],
                         rows[3] - rows[1], rows[3] + rows[2], rows[3] - rows[2]};
    Frustum frustum;
    for (int i = 0; i < 6; ++i)
    {
        // Unit normals turn plane distances into world lengths, which Overlaps compares with
        // radii.
        float length = glm::length(Vector3(planes[i]));
        planes[i] /= length > 0 ? length : 1;
        frustum[i] = {Vector3(planes[i]), planes[i].w};
    }
    return frustum;
}

bool Overlaps(std::span<const Plane> planes, const Bounds& box)
{
    // The dot product is the box's reach along the normal: extents (1, 2, 3) and normal (0, 1, 0)
    // give 2.
    for (const Plane& plane : planes)
        if (plane.DistanceTo(box.center) < -glm::dot(glm::abs(plane.normal), box.extents))
            return false;
    return true;
}

bool Overlaps(const Frustum& planes, Vector3 center, float radius)
{
    for (const Plane& plane : planes)
        if (plane.DistanceTo(center) < -radius)
            return false;
    return true;
}

Bounds Transformed(const Bounds& box, const Matrix4& by)
{
    Vector3 extents(0);
    // A quarter turn about y makes extents (1, 2, 3) into (3, 2, 1).
    for (int axis = 0; axis < 3; ++axis)
        extents += glm::abs(Vector3(by[axis])) * box.extents[axis];
    return {Vector3(by * Vector4(box.center, 1)), extents};
}

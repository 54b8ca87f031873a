#pragma once

#include "engine/objects/Math.h"

/// Plane. Points in front of it have a positive distance.
struct Plane
{
    Vector3 normal{0, 1, 0};
    float distance = 0;

    REGISTERED_VALUE(Plane)

    float DistanceTo(Vector3 point) const { return glm::dot(normal, point) + distance; }
};

/// View frustum: left, right, bottom, top, near and far plane, all facing inwards.
using Frustum = std::array<Plane, 6>;

/// Bounding box of a transformed box.
Bounds Transformed(const Bounds& box, const Matrix4& by);

Frustum FrustumOf(const Matrix4& worldToClip);
/// Frustum culling. False only when the box lies wholly behind one plane.
bool Overlaps(std::span<const Plane> planes, const Bounds& box);
bool Overlaps(const Frustum& planes, Vector3 center, float radius);

/*
 * Holds the points of a 2D line in local space, at first a level one of length 1 around the
 * origin.
 */
#pragma once

#include "engine/physics/Collider2D.h"

/// Line through points, solid from both sides.
class EdgeCollider2D : public Collider2D
{
    REGISTERED(EdgeCollider2D)

public:
    const std::vector<Vector2>& points() const { return m_points; }
    void setPoints(std::vector<Vector2> points);

protected:
    void AddShapes(ShapeBuilder2D& to) const override;

private:
    std::vector<Vector2> m_points{{-0.5f, 0}, {0.5f, 0}};
};

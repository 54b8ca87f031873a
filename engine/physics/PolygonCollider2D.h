#pragma once

#include "engine/physics/Collider2D.h"

/// Polygon of any shape. A new one has no outline.
class PolygonCollider2D : public Collider2D
{
    REGISTERED(PolygonCollider2D)

public:
    const std::vector<Vector2>& points() const { return m_points; }
    void setPoints(std::vector<Vector2> points);

    /// Whether it contains the point in world space, ignoring z. Works without a body, at any time.
    bool OverlapPoint(Vector2 point) const;

protected:
    void AddShapes(ShapeBuilder2D& to) const override;

private:
    std::vector<Vector2> m_points;
};

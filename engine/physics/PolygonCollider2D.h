#pragma once

#include "engine/physics/Collider2D.h"

/// An area inside an outline of any form. A new one has no outline.
class PolygonCollider2D : public Collider2D
{
    REGISTERED(PolygonCollider2D)

public:
    const std::vector<Vector2>& points() const { return m_points; }
    void setPoints(std::vector<Vector2> points);

    /// Whether it contains the world's point, whatever their depths. Needs no body and no fixed step.
    bool OverlapPoint(Vector2 point) const;

protected:
    void AddShapes(ShapeBuilder2D& to) const override;

private:
    std::vector<Vector2> m_points;
};

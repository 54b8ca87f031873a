#pragma once

#include "engine/physics/Collider2D.h"

/// Capsule along the y axis of its object; a circle when it is no higher than wide.
class CapsuleCollider2D : public Collider2D
{
    REGISTERED(CapsuleCollider2D)

public:
    Vector2 size() const { return m_size; }
    void setSize(Vector2 size);

protected:
    void AddShapes(ShapeBuilder2D& to) const override;

private:
    Vector2 m_size{1, 2};
};

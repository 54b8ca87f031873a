/*
 * Describes a rectangular 2D collider by its full size, centred on its own origin.
 */
#pragma once

#include "engine/physics/Collider2D.h"

class BoxCollider2D : public Collider2D
{
    REGISTERED(BoxCollider2D)

public:
    Vector2 size() const { return m_size; }
    void setSize(Vector2 size);

protected:
    void AddShapes(ShapeBuilder2D& to) const override;

private:
    Vector2 m_size{1};
};

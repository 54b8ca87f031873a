/*
 * Describes a box collider by centre and full size before the object's scale applies; change them
 * through the setters, which also call Reshape.
 */
#pragma once

#include "engine/physics/Collider.h"

class BoxCollider : public Collider
{
    REGISTERED(BoxCollider)

public:
    BoxCollider();

    Vector3 center() const { return m_center; }
    void setCenter(Vector3 center);
    Vector3 size() const { return m_size; }
    void setSize(Vector3 size);
    std::vector<Vector3> Surface() const override { return SurfaceOfBox(m_center, m_size); }

protected:
    bool Fit(collision::Shape& shape) const override;

private:
    Vector3 m_center{0};
    Vector3 m_size{1};
};

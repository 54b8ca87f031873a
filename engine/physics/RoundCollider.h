#pragma once

#include "engine/physics/Collider.h"

/// The measures that capsules and the character mover share.
class RoundCollider : public Collider
{
    REGISTERED(RoundCollider)

public:
    Vector3 center() const { return m_center; }
    void setCenter(Vector3 center);
    float radius() const { return m_radius; }
    void setRadius(float radius);
    /// Of the whole, both round ends included.
    float height() const { return m_height; }
    void setHeight(float height);
    /// Of the box around it.
    std::vector<Vector3> Surface() const override;

protected:
    RoundCollider();

    /// The larger of the scales along x and z counts for the radius.
    bool FitCapsule(collision::Shape& shape, Quaternion rotation) const;

private:
    Vector3 m_center{0};
    float m_radius = 0.5f;
    float m_height = 2;
};

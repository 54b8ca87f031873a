#pragma once

#include "engine/physics/Collider.h"

/// Dimensions of capsules and the character controller.
class RoundCollider : public Collider
{
    REGISTERED(RoundCollider)

public:
    Vector3 center() const { return m_center; }
    void setCenter(Vector3 center);
    float radius() const { return m_radius; }
    void setRadius(float radius);
    /// Total height, with both round ends.
    float height() const { return m_height; }
    void setHeight(float height);
    /// Surface of the bounding box.
    std::vector<Vector3> Surface() const override;

protected:
    RoundCollider();

    /// The radius scales with the larger of x and z.
    bool FitCapsule(collision::Shape& shape, Quaternion rotation) const;

private:
    Vector3 m_center{0};
    float m_radius = 0.5f;
    float m_height = 2;
};

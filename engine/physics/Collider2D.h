#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"

class RigidBody2D;
class b2Body;
class b2Fixture;
class ShapeBuilder2D;

/// Base of 2D colliders: solid objects in the x-y plane, and triggers. Without a body on its object or above,
/// it stands still until its transform is written.
class Collider2D : public Component
{
    REGISTERED(Collider2D)

public:
    float friction = 0;
    float bounciness = 0;
    bool usedByEffector = false; ///< the effector of its object selects what it is solid for

    bool isTrigger() const { return m_isTrigger; }
    void setTrigger(bool trigger);
    Vector2 offset() const { return m_offset; }
    void setOffset(Vector2 offset);
    /// Body on its object, or on the nearest object above that has one. Null without.
    RigidBody2D* attachedRigidBody() const;

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnMoved() override;
    void OnParentChanged() override;

    /// Adds its shapes in local space, without the offset.
    virtual void AddShapes(ShapeBuilder2D& to) const = 0;
    void Reshape();

private:
    friend class World2D;

    std::vector<b2Fixture*> m_fixtures;
    b2Body* m_ground = nullptr;    ///< static body that holds its fixtures while it has none of its own
    RigidBody2D* m_home = nullptr; ///< the body that holds its fixtures
    glm::mat2 m_axes{0};           ///< axes of the transform when the fixtures were made
    Vector2 m_origin{0};
    Vector2 m_offset{0};
    std::uint32_t m_entry = 0; ///< new id each time that it is enabled
    bool m_isTrigger = false;
    bool m_stale = false;
    bool m_reshaped = false;
};

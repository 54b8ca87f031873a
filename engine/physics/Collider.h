#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"

class RigidBody;
struct btDbvtNode;
namespace collision
{
class Shape;
class World;
} // namespace collision

/// Base of 3D colliders: solid objects, and triggers. Layer, name and tag are those of the object.
class Collider : public Component
{
    REGISTERED(Collider)

public:
    ~Collider() override;

    bool isTrigger() const { return m_isTrigger; }
    void setTrigger(bool trigger);

    /// Axis-aligned bounding box in the world, up to date.
    Bounds bounds() const;
    /// Triangles of the surface in the world, three vertices each, clockwise as seen from outside.
    virtual std::vector<Vector3> Surface() const = 0;
    /// Body on its object, or on the nearest object above that has one. Null without.
    RigidBody* attachedRigidBody() const;

protected:
    explicit Collider(std::unique_ptr<collision::Shape> shape);

    void OnEnable() override;
    void OnDisable() override;
    void OnMoved() override { Reshape(); }

    /// Updates size and position of the shape; false when it is empty.
    virtual bool Fit(collision::Shape& shape) const = 0;
    /// Marks the shape as out of date.
    void Reshape();

    std::vector<Vector3> SurfaceOfBox(Vector3 center, Vector3 size) const;
    /// Transforms to world space. Keeps the winding of triangles where the object is mirrored.
    std::vector<Vector3> ToWorld(std::vector<Vector3> corners) const;

private:
    friend class collision::World;

    std::unique_ptr<collision::Shape> m_shape;
    btDbvtNode* m_leaf = nullptr; ///< in the broad phase; null while the shape is empty
    Matrix4 m_firstPlace{0};      ///< matrix in its first fixed step
    std::uint32_t m_entry = 0;    ///< new id each time that it is enabled
    bool m_isTrigger = false;
    bool m_stale = true;
    bool m_settled = false;                              ///< has taken part in a fixed step
    bool m_mobile = false;                               ///< may enter triggers
    std::uint32_t m_mobilePlace = 0, m_triggerPlace = 0; ///< indices in the lists of enabled colliders
    std::uint32_t m_handlersMade = 0;                    ///< when `m_hasHandler` was found out
    bool m_hasHandler = false;                           ///< a `TriggerHandler` on its object
};

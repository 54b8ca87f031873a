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

/// Something solid in a scene, or a volume that tells who enters it. Its layer, name and tag are the object's.
class Collider : public Component
{
    REGISTERED(Collider)

public:
    ~Collider() override;

    bool isTrigger() const { return m_isTrigger; }
    void setTrigger(bool trigger);

    /// The upright box around it in the world, as it stands at the call.
    Bounds bounds() const;
    /// The triangles of its surface in the world, three corners each, clockwise as seen from outside.
    virtual std::vector<Vector3> Surface() const = 0;
    /// On its object, or on the nearest one above that has one.
    RigidBody* attachedRigidBody() const;

protected:
    explicit Collider(std::unique_ptr<collision::Shape> shape);

    void OnEnable() override;
    void OnDisable() override;
    void OnMoved() override { Reshape(); }

    /// Gives the shape its size and place; false when it fills nothing there.
    virtual bool Fit(collision::Shape& shape) const = 0;
    /// The shape is out of date.
    void Reshape();

    std::vector<Vector3> SurfaceOfBox(Vector3 center, Vector3 size) const;
    /// Keeps the front of triangles outside where the object is mirrored.
    std::vector<Vector3> ToWorld(std::vector<Vector3> corners) const;

private:
    friend class collision::World;

    std::unique_ptr<collision::Shape> m_shape;
    btDbvtNode* m_leaf = nullptr; ///< its place in the world, while it fills any
    Matrix4 m_firstPlace{0};      ///< in its first fixed step
    std::uint32_t m_entry = 0;    ///< a new number each time that it is switched on
    bool m_isTrigger = false;
    bool m_stale = true;
    bool m_settled = false;                            ///< has seen a fixed step
    bool m_mobile = false;                             ///< may enter triggers
    std::size_t m_mobilePlace = 0, m_triggerPlace = 0; ///< in the lists of those that are on
};

#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Math.h"
#include "engine/objects/Siblings.h"

/// Position, rotation and scale of a scene object, and its place in the hierarchy. Every scene object has
/// exactly one; adding another kind of transform replaces it. A write takes effect at once.
class Transform : public Component
{
    REGISTERED(Transform)

public:
    Transform* parent() const { return m_parent; }
    /// Keeps the world position, rotation and scale, or else the local ones.
    void SetParent(Transform* parent, bool keepWorld = true);
    int childCount() const { return static_cast<int>(m_children.size()); }
    Transform* GetChild(int index) const;
    const Siblings& children() const { return m_children; }
    int siblingIndex() const;
    void setSiblingIndex(int index);
    void SetAsFirstSibling() { setSiblingIndex(0); }
    void SetAsLastSibling();
    /// Finds a descendant by names joined with "/", even an inactive one. An empty path is the object itself.
    Transform* Find(std::string_view path) const;
    bool IsChildOf(const Transform* other) const;
    Transform* root() const;

    Vector3 localPosition() const { return m_position; }
    void setLocalPosition(Vector3 position);
    Quaternion localRotation() const { return m_rotation; }
    void setLocalRotation(Quaternion rotation);
    Vector3 localEulerAngles() const { return ToEuler(m_rotation); }
    void setLocalEulerAngles(Vector3 degrees) { setLocalRotation(FromEuler(degrees)); }
    Vector3 localScale() const { return m_scale; }
    void setLocalScale(Vector3 scale);
    void SetLocal(Vector3 position, Quaternion rotation, Vector3 scale);

    Vector3 position() const { return Vector3(localToWorld()[3]); }
    void setPosition(Vector3 position);
    Quaternion rotation() const;
    void setRotation(Quaternion rotation);
    Vector3 eulerAngles() const { return ToEuler(rotation()); }
    void setEulerAngles(Vector3 degrees) { setRotation(FromEuler(degrees)); }
    /// World scale along the object's axes.
    Vector3 lossyScale() const;

    Vector3 forward() const { return rotation() * c_forward; }
    void setForward(Vector3 direction) { setRotation(LookRotation(direction)); }
    Vector3 right() const { return rotation() * c_right; }
    Vector3 up() const { return rotation() * c_up; }

    const Matrix4& localToWorld() const;
    /// A scale of 0 in the hierarchy gives 0, never infinity.
    Vector3 InverseTransformPoint(Vector3 point) const;
    Vector3 TransformPoint(Vector3 point) const { return Vector3(localToWorld() * Vector4(point, 1)); }
    Vector3 TransformDirection(Vector3 direction) const { return rotation() * direction; }
    Vector3 InverseTransformDirection(Vector3 direction) const
    {
        return glm::inverse(rotation()) * direction;
    }
    Vector3 TransformVector(Vector3 vector) const { return Vector3(localToWorld() * Vector4(vector, 0)); }
    Vector3 InverseTransformVector(Vector3 vector) const;

    /// Moves in its own space, or in world space.
    void Translate(Vector3 offset, bool world = false);
    void Rotate(Vector3 degrees, bool world = false);
    void RotateAround(Vector3 point, Vector3 axis, float degrees);
    void LookAt(Vector3 point, Vector3 up = c_up);

protected:
    /// For transforms that store their position in other terms.
    virtual void LocalPositionWritten() {}
    virtual void ParentWritten(bool /*keepWorld*/) {}
    /// For components that are drawn in sibling order.
    virtual void SiblingIndexWritten() {}
    /// Sets the local position without `LocalPositionWritten`.
    void PlaceAt(Vector3 position);
    /// Takes over position, parent and children of the transform that this one replaces.
    virtual void Replace(Transform& old);

private:
    friend class SceneObject;
    friend struct Lifetime;
    friend class Copying;
    friend class Siblings;

    /// The list that contains it: its parent's children or its scene's roots. Null for a template's root.
    Siblings* siblings() const;
    void Touch();
    void MarkStale(std::vector<Ref<Component>>& listening);
    /// Sets the world position, rotation and scale under the current parent.
    void PlaceInWorld(Vector3 position, Quaternion rotation, Vector3 scale);
    void Attach(Transform* parent);
    void Detach();

    Transform* m_parent = nullptr;
    // A move reads these of all descendants, so they lie together.
    Siblings m_children;
    mutable bool m_stale = true;
    std::uint16_t m_moveListeners = 0; ///< components of its object that hear of moves
    Vector3 m_position{0};
    mutable std::size_t m_slot = 0; ///< approximate index among its siblings
    mutable Matrix4 m_localToWorld{1};
    Quaternion m_rotation = c_identity;
    Vector3 m_scale{1};
};

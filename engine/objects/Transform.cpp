/*
 * Holds position, rotation and scale relative to the parent, and works out world values on demand.
 * Setters write the local value and call Touch, which marks the transform and all below it stale
 * and then tells the listening components. Reading localToWorld brings the matrices up to date
 * from the root down and clears the marks. World setters first convert to local values through the
 * parent. Changes of parent are checked in SetParent and carried out by the scene object, while
 * Siblings keeps the order.
 */
#include "engine/objects/Transform.h"

#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"
#include "engine/objects/ScriptLine.h"

REGISTER(Transform, Component)
{
    c.Field<&Transform::m_position>("localPosition", Marks::Content);
    c.Field<&Transform::m_rotation>("localRotation", Marks::Content);
    c.Field<&Transform::m_scale>("localScale", Marks::Content);

    c.Property<&Transform::localPosition, &Transform::setLocalPosition>("localPosition");
    c.Property<&Transform::localRotation, &Transform::setLocalRotation>("localRotation");
    c.Property<&Transform::localEulerAngles, &Transform::setLocalEulerAngles>("localEulerAngles");
    c.Property<&Transform::localScale, &Transform::setLocalScale>("localScale");
    c.Property<&Transform::position, &Transform::setPosition>("position");
    c.Property<&Transform::rotation, &Transform::setRotation>("rotation");
    c.Property<&Transform::eulerAngles, &Transform::setEulerAngles>("eulerAngles");
    c.Property<&Transform::lossyScale>("lossyScale");
    c.Property<&Transform::forward, &Transform::setForward>("forward");
    c.Property<&Transform::right>("right");
    c.Property<&Transform::up>("up");
    // Leaves keepWorld to the default of SetParent.
    c.Property<&Transform::parent, [](Transform& self, Transform* parent) { self.SetParent(parent); }>(
        "parent");
    c.Property<&Transform::root>("root");
    c.Property<&Transform::childCount>("childCount");
    c.Property<&Transform::siblingIndex, &Transform::setSiblingIndex>("siblingIndex");
    c.Operation<&Transform::SetParent>("SetParent", {true});
    c.Operation<&Transform::GetChild>("GetChild");
    c.Operation<&Transform::siblingIndex>("GetSiblingIndex");
    c.Operation<&Transform::setSiblingIndex>("SetSiblingIndex");
    c.Operation<&Transform::SetAsFirstSibling>("SetAsFirstSibling");
    c.Operation<&Transform::SetAsLastSibling>("SetAsLastSibling");
    c.Operation<&Transform::Find>("Find");
    c.Operation<&Transform::IsChildOf>("IsChildOf");
    c.Operation<&Transform::TransformPoint>("TransformPoint");
    c.Operation<&Transform::InverseTransformPoint>("InverseTransformPoint");
    c.Operation<&Transform::TransformDirection>("TransformDirection");
    c.Operation<&Transform::InverseTransformDirection>("InverseTransformDirection");
    c.Operation<&Transform::TransformVector>("TransformVector");
    c.Operation<&Transform::InverseTransformVector>("InverseTransformVector");
    c.Operation<&Transform::Translate>("Translate", {false});
    c.Operation<&Transform::Rotate>("Rotate", {false});
    c.Operation<&Transform::RotateAround>("RotateAround");
    c.Operation<[](Transform& self, Vector3 point) { self.LookAt(point); }>("LookAt");
    c.Operation<&Transform::LookAt>("LookAt");
}

namespace
{
// Divides axis by axis and gives 0 where the scale is practically 0, so that no infinite or
// undefined number gets into a transform: (6, 4, 5) by (2, 0, 1) is (3, 0, 5).
Vector3 Divide(Vector3 value, Vector3 scale)
{
    for (int i = 0; i < 3; ++i)
        value[i] = std::abs(scale[i]) < 1e-12f ? 0 : value[i] / scale[i];
    return value;
}
} // namespace

// The new value must be written before this call, since OnMoved runs inside it and may read it.
// Listeners are told again only after localToWorld has cleared the mark; rotation() does not clear
// it.
void Transform::Touch()
{
    // Whoever heard of the last change and has not looked since needs no second notice.
    if (m_stale)
        return;
    // One list serves all, so that moving allocates nothing; a move inside a callback goes on at its end.
    static std::vector<Ref<Component>> s_listening;
    // Entries before this index belong to a Touch further up that is still going through them.
    std::size_t start = s_listening.size();
    MarkStale(s_listening);
    // Goes by index and copies the reference, because a move inside OnMoved appends to the same
    // list and may reallocate it.
    for (std::size_t i = start; i < s_listening.size(); ++i)
        if (Ref<Component> component = s_listening[i])
            Log::Guard([&] { component->OnMoved(); });
    s_listening.resize(start);
}

// Only collects the listeners, parents before children. Calling them here would let them change
// the children while these are being walked.
void Transform::MarkStale(std::vector<Ref<Component>>& listening)
{
    if (m_stale) // and so is all below
        return;
    m_stale = true;
    if (m_moveListeners && m_object->m_scene)
        for (Component* component : m_object->m_components)
            if (component->m_steps & StepMoved && component->m_created)
                listening.emplace_back(component);
    for (Transform* child : m_children)
        child->MarkStale(listening);
}

// Moves without LocalPositionWritten, which setLocalPosition adds.
void Transform::PlaceAt(Vector3 position)
{
    m_position = position;
    Touch();
}

void Transform::setLocalPosition(Vector3 position)
{
    PlaceAt(position);
    LocalPositionWritten();
}

void Transform::setLocalRotation(Quaternion rotation)
{
    m_rotation = rotation;
    Touch();
}

void Transform::setLocalScale(Vector3 scale)
{
    m_scale = scale;
    Touch();
}

void Transform::SetLocal(Vector3 position, Quaternion rotation, Vector3 scale)
{
    // Rotation and scale are stored first, so that the one Touch in setLocalPosition announces all
    // three together.
    m_rotation = rotation;
    m_scale = scale;
    setLocalPosition(position);
}

const Matrix4& Transform::localToWorld() const
{
    if (!m_stale)
        return m_localToWorld;
    glm::mat3 axes = glm::mat3_cast(m_rotation);
    Matrix4 local(Vector4(axes[0] * m_scale.x, 0), Vector4(axes[1] * m_scale.y, 0),
                  Vector4(axes[2] * m_scale.z, 0), Vector4(m_position, 1));
    // The parent is brought up to date first, so a transform that is not stale has no stale one
    // above it. MarkStale relies on this when it stops at a stale one. With the parent at x = 10
    // and scale 2, a local x of 3 gives 2 * 3 + 10 = 16.
    m_localToWorld = m_parent ? m_parent->localToWorld() * local : local;
    m_stale = false;
    return m_localToWorld;
}

void Transform::setPosition(Vector3 position)
{
    setLocalPosition(m_parent ? m_parent->InverseTransformPoint(position) : position);
}

void Transform::PlaceInWorld(Vector3 position, Quaternion rotation, Vector3 scale)
{
    // Takes effect even if the scales of 0 end the method below.
    setRotation(rotation);
    // While a window is hidden by a scale of 0, all in it is in one place. It keeps its local one.
    if (m_parent && scale == c_zero && m_parent->lossyScale() == c_zero)
        return;
    // A wanted scale of 6 under a parent of 2 gives a local 3. Under a parent of 0 the result is
    // 0, which would remain when the parent grows again; the return above spares a transform whose
    // wanted scale is 0 as well.
    setLocalScale(Divide(scale, m_parent ? m_parent->lossyScale() : c_one));
    setPosition(position);
}

// Multiplies the local rotations up to the root, without the cached matrix, so it is right even
// while that is stale.
Quaternion Transform::rotation() const
{
    return m_parent ? m_parent->rotation() * m_rotation : m_rotation;
}

void Transform::setRotation(Quaternion rotation)
{
    // With the parent turned by 90 degrees around an axis, a wanted 120 around the same axis
    // leaves a local 30. Normalising keeps rounding errors from building up in the length.
    setLocalRotation(m_parent ? glm::normalize(glm::inverse(m_parent->rotation()) * rotation) : rotation);
}

Vector3 Transform::lossyScale() const
{
    // The part of the world matrix that is left when the rotation is taken out of it.
    glm::mat3 rest = glm::mat3_cast(glm::inverse(rotation())) * glm::mat3(localToWorld());
    // Only the diagonal is returned: a scale of 3 under a parent of 2 gives 6. Below a turned
    // parent with uneven scale the rest also has skew, which three numbers cannot hold.
    return {rest[0][0], rest[1][1], rest[2][2]};
}

// Undoes the transforms from the root down, in each the position, then the rotation, then the
// scale. A matrix inverse would fail at a scale of 0, where Divide gives 0. With the parent at x =
// 10 and scale 2, a point at 16 becomes 3.
Vector3 Transform::InverseTransformPoint(Vector3 point) const
{
    if (m_parent)
        point = m_parent->InverseTransformPoint(point);
    return Divide(glm::inverse(m_rotation) * (point - m_position), m_scale);
}

// As for a point, but without the positions, since a vector has no place; scale still counts.
Vector3 Transform::InverseTransformVector(Vector3 vector) const
{
    if (m_parent)
        vector = m_parent->InverseTransformVector(vector);
    return Divide(glm::inverse(m_rotation) * vector, m_scale);
}

void Transform::Translate(Vector3 offset, bool world)
{
    // The offset is added to the world position in either case; `world` decides only whether it is
    // first turned from the transform's own axes.
    setPosition(position() + (world ? offset : TransformDirection(offset)));
}

void Transform::Rotate(Vector3 degrees, bool world)
{
    Quaternion turn = FromEuler(degrees);
    // A turn on the left goes around the world axes, one on the right around the transform's own.
    if (world)
        setRotation(turn * rotation());
    else
        setLocalRotation(m_rotation * turn);
}

void Transform::RotateAround(Vector3 point, Vector3 axis, float degrees)
{
    Quaternion turn = AngleAxis(degrees, axis);
    // Turns the arm from the point to the transform, and the next line turns the transform by as
    // much, so it keeps the same side towards the point. Half a turn around y at the origin takes
    // (1, 0, 0) to (-1, 0, 0).
    setPosition(point + turn * (position() - point));
    setRotation(turn * rotation());
}

void Transform::LookAt(Vector3 point, Vector3 up)
{
    setRotation(LookRotation(point - position(), up));
}

Transform* Transform::GetChild(int index) const
{
    // Siblings does not check its index, so this has to.
    if (index < 0 || index >= childCount())
        throw std::out_of_range("Transform child index " + std::to_string(index) + " is out of range");
    return m_children[index];
}

// A root stands in its scene's list. Null means that there is neither a parent nor a scene, and
// callers must expect it.
Siblings* Transform::siblings() const
{
    if (m_parent)
        return &m_parent->m_children;
    return m_object && m_object->m_scene ? &m_object->m_scene->m_roots : nullptr;
}

int Transform::siblingIndex() const
{
    const Siblings* all = siblings();
    return all ? static_cast<int>(all->IndexOf(*this)) : 0;
}

void Transform::setSiblingIndex(int index)
{
    Siblings* all = siblings();
    if (!all)
        return;
    // A negative index would turn into a huge unsigned one and move the transform to the end
    // instead of the start. Move itself limits an index that is too large.
    all->Move(*this, std::max(index, 0));
    if (m_parent)
        SiblingIndexWritten();
}

void Transform::SetAsLastSibling()
{
    setSiblingIndex(std::numeric_limits<int>::max());
}

// A transform counts as a child of itself, which SetParent needs to refuse it as its own parent.
// Null gives false.
bool Transform::IsChildOf(const Transform* other) const
{
    for (const Transform* at = this; at; at = at->m_parent)
        if (at == other)
            return true;
    return false;
}

Transform* Transform::root() const
{
    auto* at = const_cast<Transform*>(this);
    while (at->m_parent)
        at = at->m_parent;
    return at;
}

Transform* Transform::Find(std::string_view path) const
{
    // Also ends the search for a path with a trailing "/": "a/" finds the child "a".
    if (path.empty())
        return const_cast<Transform*>(this);
    // A name may itself hold a "/", so every way to cut the path is tried, the shortest name first.
    for (Transform* child : m_children)
    {
        const std::string& name = child->name();
        // Passing over a child that is about to be destroyed also hides all below it.
        if (!path.starts_with(name) || child->m_object->isDestroyPending())
            continue;
        if (path.size() == name.size())
            return child;
        // The name must end where the path has a "/": "arm" begins "armor/x" but does not match
        // it. If nothing is found below this child, the loop goes on to the next one whose name
        // fits.
        if (path[name.size()] == '/')
            if (Transform* found = child->Find(path.substr(name.size() + 1)))
                return found;
    }
    return nullptr;
}

// Does nothing for a root, which stays in its scene's list. Like Attach it does not call Touch, so
// the caller has to see to the world matrix.
void Transform::Detach()
{
    if (!m_parent)
        return;
    // Called while the transform still has its parent and its place there.
    SiblingIndexWritten();
    m_parent->m_children.Remove(*this);
    m_parent = nullptr;
}

// Overwrites the parent without leaving the old one's list, so Detach has to come first. The
// transform becomes the last child; null only clears the parent and adds it to no scene's roots.
void Transform::Attach(Transform* parent)
{
    m_parent = parent;
    if (!parent)
        return;
    parent->m_children.Add(*this);
    SiblingIndexWritten();
}

void Transform::SetParent(Transform* parent, bool keepWorld)
{
    if (parent == m_parent)
        return;
    // A loop of parents would keep every walk up to the root from ending.
    if (parent && parent->IsChildOf(this))
    {
        ScriptLine::Report("Cannot set the parent of \"" + name() +
                           "\" to itself or to one of its own children");
        return;
    }
    if (!m_object)
        throw std::logic_error("A transform without a scene object cannot have a parent");
    // Everything that walks a tree calls itself for each level.
    constexpr int c_deepest = 1000;
    int depth = 0;
    // Counts the new parent and all above it: 1000 pass, one more throws. Nothing has been changed
    // by then, so the transform keeps its old place.
    for (const Transform* above = parent; above; above = above->m_parent)
        if (++depth > c_deepest)
            throw std::length_error("\"" + name() + "\" would stand more than 1000 levels deep");
    m_object->Reparent(parent, keepWorld);
}

// Takes over the place of another transform in the tree, with its values, parent, position among
// the siblings and children. The matrix is copied together with its stale mark, so nothing below
// needs to be marked or told.
void Transform::Replace(Transform& old)
{
    m_position = old.m_position;
    m_rotation = old.m_rotation;
    m_scale = old.m_scale;
    m_localToWorld = old.m_localToWorld;
    m_stale = old.m_stale;
    m_moveListeners = old.m_moveListeners;
    m_parent = old.m_parent;
    // siblings() looks at m_parent, so that had to be copied before. For a root it looks at this
    // transform's own object and scene, which must be set already.
    if (Siblings* all = siblings())
        all->Replace(old, *this);
    m_children = std::move(old.m_children);
    for (Transform* child : m_children)
        child->m_parent = this;
    old.m_parent = nullptr;
    // Moving a Siblings copies its plain members, so a lone child would still stand in the old
    // one's m_only.
    old.m_children = {};
    TakeIdentity(old);
}

#include "engine/physics/CharacterController.h"

#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"
#include "engine/physics/ControllerHitHandler.h"
#include "engine/physics/Handlers.h"
#include "engine/physics/World.h"

REGISTER_ENUM(CollisionFlags)
{
    c.Value("None", CollisionFlags::None);
    c.Value("Sides", CollisionFlags::Sides);
    c.Value("Above", CollisionFlags::Above);
    c.Value("Below", CollisionFlags::Below);
}

REGISTER(ControllerColliderHit)
{
    c.Field<&ControllerColliderHit::controller>("controller");
    c.Field<&ControllerColliderHit::collider>("collider");
    c.Field<&ControllerColliderHit::point>("point");
    c.Field<&ControllerColliderHit::normal>("normal");
    c.Field<&ControllerColliderHit::moveDirection>("moveDirection");
}

REGISTER(CharacterController, RoundCollider)
{
    c.Field<&CharacterController::slopeLimit>("slopeLimit");
    c.Field<&CharacterController::stepOffset>("stepOffset");
    c.Field<&CharacterController::minMoveDistance>("minMoveDistance");
    c.Property<&CharacterController::collisionFlags>("collisionFlags");
    c.Operation<&CharacterController::Move>("Move");
}

using namespace collision;

namespace
{
struct Contact
{
    Ref<Collider> collider;
    Touch touch;
    btVector3 direction;
};

btVector3 Level(const btVector3& v)
{
    return {v.x(), 0, v.z()};
}

/// The upward part of the normal of the steepest floor. Whatever the limit, level ground is one and a wall is none.
btScalar SteepestFloor(float slopeLimit)
{
    return std::cos(glm::radians(slopeLimit > 1 ? std::min(slopeLimit, 89.0f) : 1));
}

/// One move of a character: where its capsule is by now, and what it met on the way.
class Walk
{
public:
    explicit Walk(const CharacterController& mover)
        : m_mover(mover)
        , m_shape(static_cast<const ConvexShape&>(World::ShapeOf(mover)))
        , m_center(m_shape.place().getOrigin())
        , m_steepest(SteepestFloor(mover.slopeLimit))
    {
    }

    const btVector3& center() const { return m_center; }
    const std::vector<Contact>& contacts() const { return m_contacts; }
    CollisionFlags flags() const;

    /// Leaves what the capsule stands in.
    void Separate();
    void Go(const btVector3& way);

private:
    bool Meets(const Collider& other) const;
    btTransform At() const { return btTransform(btMatrix3x3::getIdentity(), m_center); }
    /// Goes until something is in the way, and tells what.
    std::optional<Contact> Advance(const btVector3& way);
    void Slide(btVector3 way);
    bool Climb(const btVector3& way);
    btVector3 Along(const btVector3& way, btVector3& normal) const;
    bool IsFloor(const Contact& contact) const;
    bool IsSide(const Contact& contact) const;

    const CharacterController& m_mover;
    const ConvexShape& m_shape;
    btVector3 m_center;
    btScalar m_steepest;
    std::vector<Contact> m_contacts;
};

bool Walk::Meets(const Collider& other) const
{
    return !other.isTrigger() && !other.isDestroyPending() &&
           !other.transform()->IsChildOf(m_mover.transform()) &&
           !Layers::Ignored(other.sceneObject()->layer(), m_mover.sceneObject()->layer());
}

void Walk::Separate()
{
    // Each round leaves the deepest; leaving one may lead into the next.
    for (int round = 0; round < 8; ++round)
    {
        btVector3 low, high;
        m_shape.shape().getAabb(At(), low, high);
        Touch deepest{-c_touch};
        World::Visit(low, high,
                     [&](Collider& other, const Shape& shape)
                     {
                         if (Meets(other))
                             shape.Overlap(m_shape.shape(), At(), deepest);
                     });
        if (deepest.distance == -c_touch)
            return;
        m_center -= deepest.normal * deepest.distance;
    }
}

std::optional<Contact> Walk::Advance(const btVector3& way)
{
    btScalar length = way.length();
    if (length == 0 || !std::isfinite(length))
        return std::nullopt;
    Sweep sweep{m_center, way / length, &m_shape.shape()};
    Contact first{nullptr, {length}, sweep.direction};
    World::Visit(sweep, length,
                 [&](Collider& other, const Shape& shape)
                 {
                     if (Meets(other) && shape.Hit(sweep, first.touch))
                         first.collider = &other;
                 });
    m_center += sweep.direction * first.touch.distance;
    return first.collider ? std::optional(first) : std::nullopt;
}

/// What is left of a way that meets a surface. Floors are followed at full speed. Nothing steeper lifts a
/// character, and no ceiling sinks it: there it finds a wall, and the normal becomes that wall's.
btVector3 Walk::Along(const btVector3& way, btVector3& normal) const
{
    if (normal.y() >= m_steepest)
        return {way.x(), -way.dot(Level(normal)) / normal.y(), way.z()};
    btVector3 left = way - normal * way.dot(normal);
    if (std::abs(left.y()) <= std::abs(way.y()))
        return left;
    normal = Level(normal).normalized();
    return way - normal * std::min(0.0, way.dot(normal));
}

void Walk::Slide(btVector3 way)
{
    btVector3 last(0, 0, 0);
    for (int turn = 0; turn < 6 && way.length() > 1e-6; ++turn)
    {
        btVector3 from = m_center;
        std::optional<Contact> contact = Advance(way);
        if (!contact)
            return;
        way -= m_center - from;
        btVector3 normal = contact->touch.normal;
        way = Along(way, normal);
        if (way.dot(last) < 0) // in a corner only the line where both surfaces meet is free
        {
            btVector3 corner = last.cross(normal);
            way = corner.fuzzyZero() ? btVector3(0, 0, 0) : corner * (way.dot(corner) / corner.length2());
        }
        last = normal;
        m_contacts.push_back(std::move(*contact));
    }
}

/// Whether one can stand on it: it is flat enough, or the edge of something that is.
bool Walk::IsFloor(const Contact& contact) const
{
    const btVector3& normal = contact.touch.normal;
    if (normal.y() >= m_steepest)
        return true;
    btVector3 inward = -Level(normal);
    if (normal.y() <= 0 || inward.fuzzyZero())
        return false;
    Sweep down{contact.touch.point + inward.normalized() * 0.02 + btVector3(0, 0.05, 0), {0, -1, 0}};
    Touch top{0.1};
    return World::ShapeOf(*contact.collider).Hit(down, top) && top.normal.y() >= m_steepest;
}

/// Who goes towards an edge bumps into it; who only presses down on it stands on it.
bool Walk::IsSide(const Contact& contact) const
{
    const btVector3& normal = contact.touch.normal;
    if (std::abs(normal.y()) >= m_steepest)
        return false;
    return Level(contact.direction).dot(normal) < -c_slide || !IsFloor(contact);
}

CollisionFlags Walk::flags() const
{
    CollisionFlags flags = CollisionFlags::None;
    for (const Contact& contact : m_contacts)
        flags |= IsSide(contact)                ? CollisionFlags::Sides
                 : contact.touch.normal.y() > 0 ? CollisionFlags::Below
                                                : CollisionFlags::Above;
    return flags;
}

/// Up, ahead and down again. False when that leads nowhere one can stand.
bool Walk::Climb(const btVector3& way)
{
    btScalar from = m_center.y(), rise = std::max(0.0, way.y());
    btScalar highest = from - (m_shape.max.y() - m_shape.min.y()) / 2 + m_mover.stepOffset + rise + c_touch;
    Advance({0, m_mover.stepOffset + rise, 0});
    if (m_center.y() - from < c_touch)
        return false;
    Slide(Level(way));
    std::optional<Contact> ground = Advance({0, from + way.y() - m_center.y(), 0});
    if (!ground || ground->touch.point.y() > highest || !IsFloor(*ground))
        return false;
    m_contacts.push_back(std::move(*ground));
    return true;
}

void Walk::Go(const btVector3& way)
{
    Walk step = *this;
    Slide(way);
    btVector3 ahead = Level(way);
    if (m_mover.stepOffset > 0 && !ahead.fuzzyZero() &&
        std::any_of(m_contacts.begin(), m_contacts.end(),
                    [&](const Contact& contact) { return IsSide(contact); }) &&
        step.Climb(way) && (step.m_center - m_center).dot(ahead.normalized()) > 1e-6)
    {
        m_center = step.m_center;
        m_contacts = std::move(step.m_contacts);
    }
}
} // namespace

void CharacterController::OnEnable()
{
    World::SetMobileBelow(*sceneObject());
    RoundCollider::OnEnable();
}

bool CharacterController::Fit(collision::Shape& shape) const
{
    return FitCapsule(shape, c_identity);
}

CollisionFlags CharacterController::Move(Vector3 displacement)
{
    m_flags = CollisionFlags::None;
    if (!isActiveAndEnabled() || !::IsFinite(displacement) || glm::length(displacement) < minMoveDistance)
        return m_flags;
    World::Refresh();
    if (!World::Fills(*this))
        return m_flags;

    Walk walk(*this);
    btVector3 from = walk.center();
    walk.Separate();
    walk.Go(ToBullet(displacement));
    m_flags = walk.flags();
    transform()->setPosition(FromBullet(ToBullet(transform()->position()) + walk.center() - from));

    CollisionFlags flags = m_flags; // a listener may move the character again, or end it
    Ref<CharacterController> self(this);
    const std::vector<Contact>& contacts = walk.contacts();
    for (auto contact = contacts.begin(); contact != contacts.end(); ++contact)
    {
        auto same = [&](const Contact& other) { return other.collider == contact->collider; };
        if (!self || !contact->collider || std::any_of(contacts.begin(), contact, same))
            continue;
        ControllerColliderHit hit{self, contact->collider, FromBullet(contact->touch.point),
                                  FromBullet(contact->touch.normal), FromBullet(contact->direction)};
        TellHandlers<ControllerHitHandler>(*sceneObject(), [&](ControllerHitHandler& handler)
                                           { handler.OnControllerColliderHit(hit); });
    }
    return flags;
}

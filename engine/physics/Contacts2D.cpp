/*
 * Steps the 2D physics world in the Physics2D phase, then tells the objects involved which
 * colliders began, went on or ceased to touch. Box2D contacts, which join single fixtures, are
 * folded into pairs of colliders and compared with the pairs of the step before in s_contactPairs.
 * During the step a contact listener switches off contacts that a platform effector lets pass.
 * Handlers are called last, when the list is already up to date; the Reset phase empties it.
 */
#include "engine/objects/AtStart.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"
#include "engine/physics/ContactHandler2D.h"
#include "engine/physics/Handlers.h"
#include "engine/physics/PlatformEffector2D.h"
#include "engine/physics/World2D.h"

#include <box2d/b2_distance.h>

REGISTER(Contact2D)
{
    c.Field<&Contact2D::collider>("collider");
    c.Field<&Contact2D::enabled>("enabled");
}

namespace
{
/// Two colliders that touch, whatever shapes they consist of.
struct ContactPair
{
    // Entry ids identify a pair, not the colliders themselves: one that is disabled and enabled
    // again has a new id, so its contacts count as new.
    std::uint32_t entryA, entryB; ///< the smaller one first
    Ref<Collider2D> a, b;
    bool isTrigger;

    friend bool operator<(const ContactPair& x, const ContactPair& y)
    {
        return std::tie(x.entryA, x.entryB) < std::tie(y.entryA, y.entryB);
    }
};

// Stays sorted between steps, because Has does a binary search in it.
std::vector<ContactPair> s_contactPairs;

bool Has(const std::vector<ContactPair>& sorted, const ContactPair& one)
{
    auto at = std::lower_bound(sorted.begin(), sorted.end(), one);
    // A pair whose trigger state changed does not match. When a solid collider becomes a trigger,
    // the old pair ends with OnCollisionExit2D and a new one begins with OnTriggerEnter2D.
    return at != sorted.end() && !(one < *at) && at->isTrigger == one.isTrigger;
}

bool LetsPass(const Collider2D& collider, const Collider2D& other)
{
    if (!collider.usedByEffector)
        return false;
    auto* effector = collider.GetComponent<PlatformEffector2D>();
    return effector && effector->isActiveAndEnabled() && effector->useColliderMask &&
           !(effector->colliderMask & Layers::Bit(other.sceneObject()->layer()));
}

// One effector is enough to let both pass, so each side is asked about the other.
bool AreSolid(const Collider2D& a, const Collider2D& b)
{
    return !LetsPass(a, b) && !LetsPass(b, a);
}

struct Effectors final : b2ContactListener
{
    void PreSolve(b2Contact* contact, const b2Manifold*) override
    {
        // Box2D enables a contact anew when it updates it, so this has to be decided in each step.
        // A disabled contact still counts as touching, and handlers hear of it with enabled set to
        // false.
        contact->SetEnabled(AreSolid(World2D::ColliderOf(*contact->GetFixtureA()),
                                     World2D::ColliderOf(*contact->GetFixtureB())));
    }
};

/// Crossing a seam lifts a runner by a hair. That parts nobody.
bool AreClose(const b2Contact& contact)
{
    b2DistanceInput input;
    input.proxyA.Set(contact.GetFixtureA()->GetShape(), contact.GetChildIndexA());
    input.proxyB.Set(contact.GetFixtureB()->GetShape(), contact.GetChildIndexB());
    input.transformA = contact.GetFixtureA()->GetBody()->GetTransform();
    input.transformB = contact.GetFixtureB()->GetBody()->GetTransform();
    input.useRadii = true;
    b2SimplexCache cache;
    cache.count = 0;
    b2DistanceOutput output;
    b2Distance(&output, &cache, &input);
    // With useRadii the distance is the gap left after both shapes' radii are taken off.
    return output.distance < 2 * b2_polygonRadius;
}

std::vector<ContactPair> FindContactPairs()
{
    std::vector<ContactPair> found;
    for (b2Contact* contact = World2D::world().GetContactList(); contact; contact = contact->GetNext())
    {
        Collider2D* a = &World2D::ColliderOf(*contact->GetFixtureA());
        Collider2D* b = &World2D::ColliderOf(*contact->GetFixtureB());
        if (World2D::EntryOf(*a) > World2D::EntryOf(*b))
            std::swap(a, b);
        ContactPair meeting{World2D::EntryOf(*a), World2D::EntryOf(*b), a, b,
                            a->isTrigger() || b->isTrigger()};
        // A pair begins only by touching, but then lasts while Box2D keeps the contact and the gap
        // stays below the limit of AreClose. Without this, a tiny hop would give an exit and a new
        // enter.
        if (contact->IsTouching() || (Has(s_contactPairs, meeting) && AreClose(*contact)))
            found.push_back(std::move(meeting));
    }
    // Colliders with several fixtures yield the same pair more than once. Sorting puts equal pairs
    // side by side, as std::unique needs.
    std::sort(found.begin(), found.end());
    auto same = [](const ContactPair& x, const ContactPair& y) { return !(x < y) && !(y < x); };
    found.erase(std::unique(found.begin(), found.end(), same), found.end());
    return found;
}

/// Whether the body of one of the two passes the test.
template <class Test>
bool AnyBody(const ContactPair& meeting, Test test)
{
    for (const Ref<Collider2D>& collider : {meeting.a, meeting.b})
        if (const RigidBody2D* body = collider ? World2D::BodyOf(*collider) : nullptr; body && test(*body))
            return true;
    return false;
}

enum class Change
{
    End,
    Begin,
    Stay
};

void Tell(const ContactPair& meeting, Change change)
{
    for (auto [listener, other] : {std::pair(meeting.a, meeting.b), {meeting.b, meeting.a}})
    {
        if (!listener || !other)
            continue;
        auto tell = [&, listener = listener, other = other](ContactHandler2D& handler)
        {
            // An earlier handler may have destroyed either collider, so both are checked again
            // before each call.
            if (!listener || !other)
                return;
            // Triggers have no call for a pair that merely goes on.
            if (meeting.isTrigger)
                return change == Change::Begin ? handler.OnTriggerEnter2D(*other)
                       : change == Change::End ? handler.OnTriggerExit2D(*other)
                                               : void();
            Contact2D contact{other, AreSolid(*listener, *other)};
            change == Change::Begin ? handler.OnCollisionEnter2D(contact)
            : change == Change::End ? handler.OnCollisionExit2D(contact)
                                    : handler.OnCollisionStay2D(contact);
        };
        SceneObject* object = listener->sceneObject();
        const RigidBody2D* body = World2D::BodyOf(*listener);
        SceneObject* carrier = body ? body->sceneObject() : object;
        TellHandlers<ContactHandler2D>(*object, tell);
        // A collider below its body's object is reported to both objects; when they are the same,
        // this check prevents a second call.
        if (carrier != object)
            TellHandlers<ContactHandler2D>(*carrier, tell);
    }
}

void TellContacts()
{
    // The order counts: FindContactPairs still reads the old list, and only then does the exchange
    // put the new one in its place.
    std::vector<ContactPair> now = FindContactPairs(), before = std::exchange(s_contactPairs, now);
    std::vector<std::pair<ContactPair, Change>> changes;
    for (const ContactPair& meeting : before)
        // Who stands still hears of nothing. Later it is told what is over, and of the rest anew.
        if (AnyBody(meeting, [](const RigidBody2D& body) { return !World2D::IsSimulated(body); }))
            s_contactPairs.push_back(meeting);
        else if (!Has(now, meeting))
            changes.emplace_back(meeting, Change::End);
    for (const ContactPair& meeting : now)
        changes.emplace_back(meeting, Has(before, meeting) && !AnyBody(meeting, &World2D::Resumes)
                                          ? Change::Stay
                                          : Change::Begin);
    // The pairs kept for resting bodies were appended at the end, so the order must be restored
    // before the next search.
    std::sort(s_contactPairs.begin(), s_contactPairs.end());
    World2D::Settle();
    for (const auto& [meeting, change] : changes)
        Tell(meeting, change);
}

const AtStart s_added = []
{
    // Static because Box2D keeps only a pointer to the listener, which must outlive this lambda.
    static Effectors s_effectors;
    Frame::Add(Phase::Physics2D,
               []
               {
                   World2D::world().SetContactListener(&s_effectors);
                   World2D::Step();
                   TellContacts();
               });
    Frame::Add(Phase::Reset, [] { s_contactPairs.clear(); });
};
} // namespace

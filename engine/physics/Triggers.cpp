#include "engine/objects/AtStart.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"
#include "engine/physics/Handlers.h"
#include "engine/physics/TriggerHandler.h"
#include "engine/physics/World.h"

using collision::World;

namespace
{
/// A collider that stands in a trigger.
struct Stay
{
    std::uint32_t triggerEntry, visitorEntry;
    Ref<Collider> trigger, visitor;

    bool Lasts() const
    {
        return trigger && visitor && World::EntryOf(*trigger) == triggerEntry &&
               World::EntryOf(*visitor) == visitorEntry;
    }
    /// Whether the visitor has left, if the stay was not found again. He may have been switched off on his way.
    bool IsOver() const
    {
        return Lasts() || (trigger && visitor && World::Fills(*trigger) && World::Fills(*visitor) &&
                           !World::ShapeOf(*trigger).Overlaps(World::ShapeOf(*visitor)));
    }
    friend bool operator<(const Stay& a, const Stay& b)
    {
        return std::tie(a.triggerEntry, a.visitorEntry) < std::tie(b.triggerEntry, b.visitorEntry);
    }
};

std::vector<Stay> s_stays;

/// Colliders of one object do not enter each other.
bool BelongTogether(const Collider& a, const Collider& b)
{
    return a.transform()->IsChildOf(b.transform()) || b.transform()->IsChildOf(a.transform());
}

std::vector<Stay> FindStays()
{
    // The fewer look for the others: some gates for a crowd, or a player for a thousand coins.
    const bool byTriggers = World::triggers().size() < World::mobile().size();
    std::vector<Stay> found;
    for (Collider* one : byTriggers ? World::triggers() : World::mobile())
    {
        if (!World::Fills(*one))
            continue;
        const collision::Shape& shape = World::ShapeOf(*one);
        World::Visit(
            shape.min, shape.max,
            [&](Collider& other, const collision::Shape&)
            {
                Collider &trigger = byTriggers ? *one : other, &visitor = byTriggers ? other : *one;
                // Without a handler it is only there for casts.
                const bool isHeard = World::HasHandler(trigger) || World::HasHandler(visitor);
                if (!isHeard || !trigger.isTrigger() || !World::IsMobile(visitor) ||
                    trigger.isDestroyPending() || visitor.isDestroyPending() ||
                    Layers::Ignored(trigger.sceneObject()->layer(), visitor.sceneObject()->layer()) ||
                    BelongTogether(trigger, visitor) ||
                    !World::ShapeOf(trigger).Overlaps(World::ShapeOf(visitor)))
                    return;
                Stay stay{World::EntryOf(trigger), World::EntryOf(visitor), &trigger, &visitor};
                // Two triggers that both move find each other twice.
                if (visitor.isTrigger() && stay.visitorEntry < stay.triggerEntry)
                    stay = {stay.visitorEntry, stay.triggerEntry, stay.visitor, stay.trigger};
                found.push_back(std::move(stay));
            });
    }
    std::sort(found.begin(), found.end());
    found.erase(std::unique(found.begin(), found.end(),
                            [](const Stay& a, const Stay& b) { return !(a < b) && !(b < a); }),
                found.end());
    return found;
}

/// The second hears of it also when the first has switched itself off over it.
void Tell(const Stay& stay, void (TriggerHandler::*event)(Collider&))
{
    for (const bool isVisitor : {false, true})
    {
        const Ref<Collider>&listener = isVisitor ? stay.visitor : stay.trigger,
              &other = isVisitor ? stay.trigger : stay.visitor;
        if (listener && other)
            TellHandlers<TriggerHandler>(*listener->sceneObject(),
                                         [&](TriggerHandler& handler)
                                         {
                                             if (other)
                                                 (handler.*event)(*other);
                                         });
    }
}

void TellCrossings()
{
    World::Refresh();
    World::Settle();
    std::vector<Stay> now = FindStays(), left, entered;
    std::set_difference(s_stays.begin(), s_stays.end(), now.begin(), now.end(), std::back_inserter(left));
    std::set_difference(now.begin(), now.end(), s_stays.begin(), s_stays.end(), std::back_inserter(entered));
    s_stays = std::move(now);
    for (const Stay& stay : left)
        if (stay.IsOver())
            Tell(stay, &TriggerHandler::OnTriggerExit);
    for (const Stay& stay : entered)
        if (stay.Lasts())
            Tell(stay, &TriggerHandler::OnTriggerEnter);
}

const AtStart s_added = []
{
    Frame::Add(Phase::Physics3D, &TellCrossings);
    Frame::Add(Phase::Reset, [] { s_stays.clear(); });
};
} // namespace

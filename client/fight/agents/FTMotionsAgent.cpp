/*
 * Keeps up to one motion of each kind for an entity and updates those that are enabled. GetScript
 * creates a motion from the table of kinds at its first use and equips it with a search for a
 * landing height across all motions of the agent. Reset renews the motions in place, while Clean
 * gives them up. A separate component below ties an entity to a carrier through a parent
 * constraint.
 */
#include "client/fight/agents/FTMotionsAgent.h"

#include "client/core/EngineExtension.h"
#include "engine/objects/Register.h"

using namespace VIrad::Scene;
using namespace VIrad::Fight;

REGISTER(FTMotionsAgent, Counted)
{
    using A = FTMotionsAgent;
    c.Constructor<Transform*>();
    c.Operation<&A::Update>("Update");
    c.Operation<&A::GetScript>("GetScript");
    c.Operation<&A::Reset>("Reset");
    c.Operation<&A::Clean>("Clean");
}

namespace
{
struct MotionKind
{
    Ref<BaseMotion> (*make)(Transform*);
    // Assigns a fresh motion to the existing object, so pointers to it stay valid. The cast needs
    // an object made by the same entry.
    void (*renew)(BaseMotion&, Transform*); ///< scripts may still know it
};
template <class T>
constexpr MotionKind Of()
{
    return {[](Transform* entity) -> Ref<BaseMotion> { return New<T>(entity); },
            [](BaseMotion& motion, Transform* entity) { static_cast<T&>(motion) = T(entity); }};
}
// The position decides the kind: kind n is entry n - 1, so 1 is BeatBackMotion and 6 is
// DropMotion. Reordering would change what scripts get.
constexpr MotionKind c_kinds[] = {Of<BeatBackMotion>(), Of<BeatFlyMotion>(), Of<BuryDecayMotion>(),
                                  Of<HitFlyMotion>(),   Of<RotateFloat>(),   Of<DropMotion>()};
} // namespace

BaseMotion* FTMotionsAgent::GetScript(std::int32_t assetType)
{
    if (assetType < 1 || assetType > std::ssize(c_kinds))
        return nullptr;
    Ref<BaseMotion>& script = scripts[assetType];
    if (!script)
    {
        script = c_kinds[assetType - 1].make(mtransform);
        Equip(*script);
    }
    return script;
}

void FTMotionsAgent::Equip(BaseMotion& script)
{
    // The agent owns the script that holds this function, so a strong reference would keep both
    // alive forever. The first motion with a landing height wins, in order of kind.
    script.findLanding = [self = Weak<FTMotionsAgent>(this)]
    {
        std::optional<float> height;
        if (self)
            for (const auto& [kind, motion] : self->scripts)
                if (!height)
                    height = motion->landing();
        return height;
    };
}

void FTMotionsAgent::Update(float time, float deltaTime)
{
    for (auto at = scripts.begin(); at != scripts.end(); ++at)
        if (const Ref<BaseMotion> script = at->second; script->mEnable)
        {
            const std::int32_t kind = at->first;
            // The two times are in the opposite order to this method's own parameters.
            script->Update(deltaTime, time); // scripts may end the entity in it
            // Looked up anew, as a Clean during the update empties the map and invalidates the
            // iterator.
            at = scripts.find(kind);
            if (at == scripts.end())
                return;
        }
}

void FTMotionsAgent::Reset()
{
    for (const auto& [kind, script] : scripts)
    {
        script->Stop();
        c_kinds[kind - 1].renew(*script, mtransform);
        // The renewal overwrote findLanding as well, so it has to be set again.
        Equip(*script);
    }
}

void FTMotionsAgent::Clean()
{
    // The map is emptied first, so the loop runs over a list that calls back into the agent cannot
    // change.
    for (const auto& [kind, script] : std::exchange(scripts, {}))
        script->Clean();
}

// Constraint that carries a fighter

REGISTER(EtConstraintAgent, Component)
{
    c.Operation<&EtConstraintAgent::OnSetSource>("OnSetSource");
    c.Operation<&EtConstraintAgent::Resetx>("Resetx");
}

void EtConstraintAgent::OnCreate()
{
    constraint = EngineExtension::TryAddComponent<ParentConstraint>(*sceneObject());
}

void EtConstraintAgent::OnSetSource(Transform* target)
{
    // A carrier below this entity in the hierarchy would move along with it, so the tie would
    // chase itself.
    if (!constraint || !target || target->IsChildOf(transform()))
        return;
    // Former carriers are removed, so the entity follows a single source at full weight.
    while (constraint->sourceCount() > 0)
        constraint->RemoveSource(0);
    constraint->AddSource({target, 1});
    constraint->active = true;
}

void EtConstraintAgent::Resetx()
{
    // Only pauses the tie. The source stays until OnSetSource replaces it.
    if (constraint)
        constraint->active = false;
}

#pragma once

#include "client/fight/effects/BaseMotion.h"
#include "engine/animation/Constraint.h"

namespace VIrad::Scene
{

/// Reactions of an entity to blows, one motion of each kind.
class FTMotionsAgent : public Counted
{
    REGISTERED(FTMotionsAgent)

public:
    explicit FTMotionsAgent(Transform* trans) : mtransform(trans) {}

    void Update(float time, float deltaTime);
    /// Created at the first use. 1 back, 2 up, 3 into the ground, 4 thrown, 5 turning, 6 dropped; null for other kinds.
    Fight::BaseMotion* GetScript(std::int32_t assetType);
    void Reset();
    void Clean();

private:
    void Equip(Fight::BaseMotion& script);

    Ref<Transform> mtransform;
    std::map<std::int32_t, Ref<Fight::BaseMotion>> scripts;
};

/// Ties an entity to something that carries it.
class EtConstraintAgent : public Component
{
    REGISTERED(EtConstraintAgent)

public:
    void OnSetSource(Transform* target);
    void Resetx();

protected:
    void OnCreate() override;

private:
    Ref<ParentConstraint> constraint;
};

} // namespace VIrad::Scene

#pragma once

#include "client/scene/world/LocalPlayer.h"
#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/physics/Collider.h"
#include "engine/physics/TriggerHandler.h"

namespace VIrad::Scene
{

/// Tells scripts when an entity comes into view near the player, and when it leaves. Only one enters at a time.
class ETBoundAgent : public Counted
{
    REGISTERED(ETBoundAgent)

public:
    static inline State<float> distance{20.0f};
    static inline State<bool> pauseBound; ///< while it is set, only fierce entities enter the view

    ETBoundAgent(Transform* trans, std::int32_t eType) : entityType(eType), mtransform(trans) {}

    Action<bool /*isIn*/> LuaScreenChange;
    float offDistance = 0; ///< farther than others
    bool m_inScreen = false;
    std::int32_t entityType;
    bool fierce = false;      ///< enters the view at once, whoever else does
    bool b_cameraView = true; ///< off: near is enough
    float callTime = 1;       ///< for the scripts
    bool blimit = false;      ///< hidden, and not asked

    void SetLimit(bool bol);
    void Update();
    void Reset();
    void Clean();

private:
    Ref<Transform> mtransform;
};

/// Calls scripts when the player comes near an entity.
class EtTriggerAgent : public Component, public FightEntity
{
    REGISTERED(EtTriggerAgent)

public:
    // Identity of the entity, for the scripts.
    std::string combineID;
    std::int32_t entityType = -1;
    bool live = false;
    bool visible = false;
    bool inScnece = false;
    std::string stateName = "stand";

    bool trigger = false;
    float triggerDis = 1;
    Action<Collider*> GetTriggerEnter; ///< the player has touched a gate

    bool isPlayer() const override { return entityType == 0; }
    void SetTriigerLocal(Action<> onEnter, Action<> onExit, float distance);
    void UpdateEx();
    virtual void Resetx();

private:
    Action<> OnLuaTrigger, OnLuaTriggerExit;
    bool beenTrigger = false; ///< the player is near
};

/// The player's own, which also touches what lies in the scene.
class LocalEtTriggerAgent : public EtTriggerAgent, public TriggerHandler
{
    REGISTERED(LocalEtTriggerAgent)

public:
    Action<std::int32_t /*kind*/, std::string /*effect*/> triggerEnter;
    Action<std::int32_t /*kind*/, std::string /*effect*/> triggerExit;

    void OnTriggerEnter(Collider& other) override;
    void Resetx() override;
};

} // namespace VIrad::Scene

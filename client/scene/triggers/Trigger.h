#pragma once

#include "engine/objects/SceneObject.h"
#include "engine/physics/Collider.h"
#include "engine/physics/TriggerHandler.h"

/// Base of volumes in a scene that do something when anything enters or leaves them, so many times.
class Trigger : public Component, public TriggerHandler
{
    REGISTERED(Trigger)

public:
    enum class TriggerMode : std::int32_t
    {
        Enter = 0,
        Exit = 1,
        EnterExit = 2
    };
    /// What fights make of it when the player touches it.
    enum class TriggerType : std::int32_t
    {
        None = 0,
        PlayEffect = 1,
        CameraRotateFar = 2
    };

    TriggerMode mode = TriggerMode::Enter;
    std::int32_t triggerCount = 1; ///< how often it will still fire; -1 for ever
    TriggerType curTriggerType = TriggerType::None;
    Ref<Collider> mcollider; ///< a box of its own when the object has none

    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;
    /// Fires, and counts that.
    virtual void Execute(TriggerMode mode, Collider* other);
    /// Its effect is over: the last one takes its object away.
    void Dead();

protected:
    void Start() override;
    void OnEnable() override;
};

ENUMERATION(Trigger::TriggerMode)
ENUMERATION(Trigger::TriggerType)

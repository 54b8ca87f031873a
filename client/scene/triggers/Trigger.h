#pragma once

#include "client/scene/world/LocalPlayer.h"
#include "engine/objects/SceneObject.h"
#include "engine/physics/Collider.h"
#include "engine/physics/TriggerHandler.h"

/// Base of volumes in a scene that act a limited number of times when an object enters or leaves them.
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
    /// Type of the trigger for fights, when the player touches it.
    enum class TriggerType : std::int32_t
    {
        None = 0,
        PlayEffect = 1,
        CameraRotateFar = 2
    };

    TriggerMode mode = TriggerMode::Enter;
    std::int32_t triggerCount = 1; ///< number of uses that are left; -1 for no limit
    TriggerType curTriggerType = TriggerType::None;
    Ref<Collider> mcollider; ///< a new box collider when the object has none

    void OnTriggerEnter(Collider& other) override;
    void OnTriggerExit(Collider& other) override;
    /// Starts the effect, and counts the use.
    virtual void Execute(TriggerMode mode, Collider* other);
    /// Ends the effect. After the last use, the object is removed.
    void Dead();

protected:
    /// Whether the visitor fires the trigger.
    virtual bool Heeds(const Collider& /*visitor*/) const { return true; }
    /// Whether the collider belongs to a beast or another player.
    static bool IsStranger(const Collider& visitor);
    /// For each frame of triggers that ignore strangers. When another entity has become the player, all who stand inside
    /// enter again, and it returns true.
    bool HeedNewPlayer();

    void Start() override;
    void OnEnable() override;

private:
    Weak<LocalPlayer> m_player; ///< whom it knows as the player
};

ENUMERATION(Trigger::TriggerMode)
ENUMERATION(Trigger::TriggerType)

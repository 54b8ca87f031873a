#pragma once

#include "client/scene/triggers/Trigger.h"

/// Changes the scene's fog while the player or a thing is inside.
class FogTrigger : public Trigger
{
    REGISTERED(FogTrigger)

public:
    float targetStartDistance = 0, targetEndDistance = 0;
    Color targetColor = c_white;
    float fadeSpeed = 10; ///< fraction of the change per second

    void Execute(TriggerMode mode, Collider* other) override;

protected:
    bool Heeds(const Collider& visitor) const override { return !IsStranger(visitor); }
    void OnCreate() override { mode = TriggerMode::EnterExit; }
    void OnDisable() override { End(); }
    void LateUpdate() override;

private:
    void End();

    bool bolTween = false; ///< its fog shows, or fades
    float m_weight = 0;    ///< of its distances
    std::vector<Ref<Component>>
        m_visitors; ///< colliders inside; the trigger itself when a script has fired it
};

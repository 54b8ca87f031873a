#pragma once

#include "client/scene/triggers/Trigger.h"

/// Names an effect that fights play when the player enters.
class PlayEffectTrigger : public Trigger
{
    REGISTERED(PlayEffectTrigger)

public:
    std::string assetName;

    void Execute(TriggerMode mode, Collider* other) override;

protected:
    void Update() override;

private:
    bool bolTween = false; ///< ends in the next frame
};

#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/physics/ControllerHitHandler.h"

namespace RirUdero
{

/// On an entity's object: hands on what its character touches.
class GMEntityHost : public Component, public ControllerHitHandler
{
    REGISTERED(GMEntityHost)

public:
    float jumpPower = 4;
    float jumpTime = 1;
    Action<ControllerColliderHit> onControllerColliderHit;
    Action<Collider*> onControllerColliderTriggerEnter; ///< of a jump gate

    void OnControllerColliderHit(const ControllerColliderHit& hit) override
    {
        onControllerColliderHit.Raise(hit);
    }

protected:
    void OnDestroy() override;
};

} // namespace RirUdero

#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/physics/ControllerHitHandler.h"

namespace RirUdero
{

/// Component on an entity's object: passes on the colliders that the character controller touches.
class GMEntityHost : public Component, public ControllerHitHandler
{
    REGISTERED(GMEntityHost)

public:
    float jumpPower = 4;
    float jumpTime = 1;
    Action<ControllerColliderHit> onControllerColliderHit;
    Action<Collider*> onControllerColliderTriggerEnter; ///< raised for jump gates only

    void OnControllerColliderHit(const ControllerColliderHit& hit) override
    {
        onControllerColliderHit.Raise(hit);
    }

protected:
    void OnDestroy() override;
};

} // namespace RirUdero

#pragma once

#include "client/scene/triggers/Trigger.h"

/// Turns towards an object that enters, and back when it has left.
class TriggerFaceTo : public Trigger
{
    REGISTERED(TriggerFaceTo)

public:
    float speed = 5;             ///< fraction of the rotation per second
    Ref<Transform> rotateTarget; ///< rest direction; the component's own transform by default

    void Execute(TriggerMode mode, Collider* other) override;

protected:
    void Start() override;

private:
    Ref<Routine> Turn();

    Vector3 m_DefDir{0, 0, 1};
    Ref<Transform> m_Target;
};

#pragma once

#include "client/scene/triggers/Trigger.h"

/// Turns to whoever enters, and back once that one has left.
class TriggerFaceTo : public Trigger
{
    REGISTERED(TriggerFaceTo)

public:
    float speed = 5;             ///< share of the turn a second
    Ref<Transform> rotateTarget; ///< tells where it looks at rest; itself unless set

    void Execute(TriggerMode mode, Collider* other) override;

protected:
    void Start() override;

private:
    Ref<Routine> Turn();

    Vector3 m_DefDir{0, 0, 1};
    Ref<Transform> m_Target;
};

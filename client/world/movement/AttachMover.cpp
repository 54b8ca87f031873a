// Movement together with another transform.

#include "client/world/movement/Mover.h"
#include "engine/objects/RegisterPart.h"

using namespace RirUdero;

EXTEND(GMEntity)
{
    Through<&GMEntity::movement> movement(c);
    movement.Operation<&EntityMovement::Move_SetAttachTarget>("Move_SetAttachTarget");
}

namespace
{
class AttachMover final : public MoverFor<MoveMode::SPECIAL_ATTACHTARGET>
{
public:
    using MoverFor::MoverFor;

    void Step(float) override {}
    void LateStep() override;
    void End() override { movement.turn.Settle(); }
    bool isOnItsOwn() const override { return true; }
    bool keepsPath() const override { return true; }
    bool turnsInSteps() const override { return !target; }

    Ref<Transform> target;
};
} // namespace

void EntityMovement::Move_SetAttachTarget(Transform* ts)
{
    if (ts && m_entity.transform() && ts->IsChildOf(m_entity.transform()))
        return; // an entity that follows its own bone would never stop
    if (ts)
    {
        Finish();
        if (m_entity.isInUse())
            Order<AttachMover>().target = ts;
    }
    else if (At<AttachMover>())
    {
        End();
        Alight();
    }
}

void EntityMovement::LeaveLostSeat()
{
    if (const AttachMover* mover = At<AttachMover>(); mover && !mover->target)
        Move_SetAttachTarget(nullptr);
}

void AttachMover::LateStep()
{
    if (!target)
        return; // it stays where it was, until it is detached
    entity.transform()->setPosition(target->position());
    entity.transform()->setRotation(target->rotation());
}

#include "client/scene/triggers/TriggerFaceTo.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

REGISTER(TriggerFaceTo, Trigger)
{
    c.Field<&TriggerFaceTo::speed>("speed");
    c.Field<&TriggerFaceTo::rotateTarget>("rotateTarget");
}

void TriggerFaceTo::Start()
{
    Trigger::Start();
    if (!rotateTarget)
        rotateTarget = transform();
    m_DefDir = rotateTarget->forward();
}

void TriggerFaceTo::Execute(TriggerMode mode, Collider* other)
{
    Trigger::Execute(mode, other);
    if (mode == TriggerMode::Exit && other && m_Target != other->transform())
        return; // somebody else has left
    m_Target = mode == TriggerMode::Enter && other ? other->transform() : nullptr;
    if (!m_Target) // the running routine turns back
        return;
    StopAllRoutines();
    StartRoutine(Turn());
}

Ref<Routine> TriggerFaceTo::Turn()
{
    constexpr float c_there = 0.1f; // in degrees
    for (;;)
    {
        Vector3 way = m_DefDir;
        if (m_Target)
        {
            way = Normalized(m_Target->position() - transform()->position());
            way.y = 0;
        }
        if (way != c_zero) // zero when the object stands in the centre
        {
            const Quaternion wanted = LookRotation(way);
            transform()->setRotation(
                Slerp(transform()->rotation(), wanted, static_cast<float>(Clock::deltaTime()) * speed));
            if (!m_Target && Angle(transform()->rotation(), wanted) <= c_there)
                co_return;
        }
        co_await NextFrame();
    }
}

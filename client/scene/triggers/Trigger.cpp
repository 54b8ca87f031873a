#include "client/scene/triggers/Trigger.h"

#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"
#include "engine/physics/BoxCollider.h"

REGISTER_ENUM(Trigger::TriggerMode)
{
    c.Value("Enter", Trigger::TriggerMode::Enter);
    c.Value("Exit", Trigger::TriggerMode::Exit);
    c.Value("EnterExit", Trigger::TriggerMode::EnterExit);
}

REGISTER_ENUM(Trigger::TriggerType)
{
    c.Value("None", Trigger::TriggerType::None);
    c.Value("PlayEffect", Trigger::TriggerType::PlayEffect);
    c.Value("CameraRotateFar", Trigger::TriggerType::CameraRotateFar);
}

REGISTER(Trigger, Component)
{
    c.Field<&Trigger::mode>("mode");
    c.Field<&Trigger::triggerCount>("triggerCount");
    c.Field<&Trigger::mcollider>("mcollider");
    c.Field<&Trigger::curTriggerType>("curTriggerType");
    c.Operation<&Trigger::Execute>("Execute");
    c.Operation<&Trigger::Dead>("Dead");
}

void Trigger::Start()
{
    mcollider = GetComponent<Collider>();
    if (!mcollider)
        mcollider = AddComponent<BoxCollider>();
    mcollider->setTrigger(true);
    sceneObject()->setLayer(Layers::Find("EtTrigger"));
    m_player = LocalPlayer::current.get();
}

void Trigger::OnEnable()
{
    if (mcollider && (triggerCount == -1 || triggerCount > 0))
        mcollider->setEnabled(true);
}

void Trigger::OnTriggerEnter(Collider& other)
{
    if (mode != TriggerMode::Exit && Heeds(other))
        Execute(TriggerMode::Enter, &other);
}

void Trigger::OnTriggerExit(Collider& other)
{
    if (mode != TriggerMode::Enter && Heeds(other))
        Execute(TriggerMode::Exit, &other);
}

bool Trigger::IsStranger(const Collider& visitor)
{
    if (const auto* fighter = visitor.sceneObject()->GetComponentInParent<FightEntity>(true))
        return !fighter->isPlayer();
    const WorldEntity* owner =
        WorldEntity::FindOwner ? WorldEntity::FindOwner(*visitor.transform()) : nullptr;
    return owner && owner != LocalPlayer::current.get();
}

bool Trigger::HeedNewPlayer()
{
    if (m_player.get() == LocalPlayer::current.get())
        return false;
    m_player = LocalPlayer::current.get();
    if (!mcollider || !mcollider->enabled())
        return false;
    mcollider->setEnabled(false);
    mcollider->setEnabled(true);
    return true;
}

void Trigger::Execute(TriggerMode, Collider*)
{
    if (triggerCount == -1)
        return;
    triggerCount = std::max(triggerCount, 1) - 1; // two may touch it at once: below 0 it would fire for ever
    if (triggerCount == 0 && mcollider)
        mcollider->setEnabled(false);
}

void Trigger::Dead()
{
    if (triggerCount != -1 && triggerCount <= 1)
        sceneObject()->SetActive(false);
}

/*
 * Turns a touched gate into a jump that scripts play: OnColliderEnter picks the link, Enter
 * decides whether it counts and notes its two ends, Begin locks and turns the player, and then a
 * callback is raised. The noted ends keep the landing gate from sending the player straight back,
 * until Update finds the player far enough away and forgets them. Links with a group form a row,
 * whose jumpstep counts the jumps.
 */
#include "client/fight/agents/EtAutoJumpAgent.h"

#include "client/scene/jumps/SkipTriggerScript.h"
#include "engine/objects/Register.h"
#include "engine/physics/OffMeshLink.h"

using namespace VIrad::Scene;

REGISTER(EtAutoJumpAgent, Counted)
{
    using A = EtAutoJumpAgent;
    c.Constructor<Transform*, EtMoveAgent*>();
    c.Field<&A::endPos>("endPos");
    c.Callback<&A::LaunghJump>("LaunghJump");
    c.Callback<&A::LaunghJump2>("LaunghJump2");
    c.Field<&A::entityType>("entityType");
    c.Property<&A::isGroupJump>("isGroupJump");
    c.Property<&A::lastSkip>("lastSkip");
    c.Operation<&A::OnColliderEnter>("OnColliderEnter");
    c.Operation<&A::Update>("Update");
    c.Operation<&A::StopJump>("StopJump");
    c.Operation<&A::ResetOld>("ResetOld");
    c.Operation<&A::Reset>("Reset");
    c.Operation<&A::Clean>("Clean");
}

void EtAutoJumpAgent::OnColliderEnter(Collider* other)
{
    const SceneObject* object = other ? other->sceneObject() : nullptr;
    if (!object || !m_transfrom || !moveAgent)
        return;
    if (const auto* gate = object->GetComponent<SkipTriggerScript>())
    {
        const OffMeshLink* link = gate->offLink;
        if (!link || !Enter(link->startTransform(), link->endTransform(), true))
            return;
        Begin();
        return LaunghJump.Raise(gate->jumpIdForward);
    }
    std::vector<AutoJumpLinks*> links;
    object->ForEachInChildren<AutoJumpLinks>(false, [&](AutoJumpLinks& link) { links.push_back(&link); });
    if (links.empty())
        return;
    Ref<AutoJumpLinks> link = links.front();
    if (!lastGroup && link->group)
        link->group->jumpstep = 0;
    // Within a row only a link of the same group counts; a gate without one is ignored.
    if (lastGroup)
    {
        const auto next =
            std::ranges::find_if(links, [&](const AutoJumpLinks* each) { return each->group == lastGroup; });
        if (next == links.end())
            return;
        link = *next;
    }
    if (!link->start || !link->end || !Enter(link->start, link->end, false))
        return;
    // Counted only once the gate is accepted, so the first jump of a row makes it 1.
    if (link->group)
        ++link->group->jumpstep;
    lastGroup = link->group;
    Begin();
    LaunghJump2.Raise(link->configCode);
}

// After a jump from A to B the notes are start A and end B. A gate from B to A is then the way
// back and is refused. With isWayBackNoted the notes first turn to start B and end A; without it
// they stay.
bool EtAutoJumpAgent::Enter(Transform* start, Transform* end, bool isWayBackNoted)
{
    constexpr float c_near = 2;
    if (!start || !end || lastStartTrigger == start)
        return false;
    const bool isWayBack = lastEndTrigger == start && lastStartTrigger == end;
    if (isWayBack && !isWayBackNoted)
        return false;
    lastEndTrigger = end;
    lastStartTrigger = start;
    if (isWayBack)
        return false;
    endPos = end->position();
    // A move target within 2 of the gate is given up for the jump; a farther one is kept.
    if (glm::distance(moveAgent->ctargetPos(), start->position()) < c_near)
        moveAgent->setTargetPos(c_zero);
    return true;
}

void EtAutoJumpAgent::Begin()
{
    m_isJumpping = true;
    moveAgent->setLockMove(true);
    moveAgent->RotateFinish();
    // The aim is put at the player's own height, so that the body turns without tilting.
    if (m_transfrom)
        m_transfrom->LookAt({endPos.x, m_transfrom->position().y, endPos.z});
    moveAgent->MoveFinish(true);
}

void EtAutoJumpAgent::Update()
{
    constexpr float c_left = 2;
    // Not during the jump, when the player is still on the way to the landing gate.
    if (!m_isJumpping && lastEndTrigger && m_transfrom &&
        glm::distance(m_transfrom->position(), lastEndTrigger->position()) > c_left)
        ResetOld();
}

// The two ends stay noted, so the gate of the landing is still refused until ResetOld.
void EtAutoJumpAgent::StopJump()
{
    if (std::exchange(m_isJumpping, false) && moveAgent)
        moveAgent->setLockMove(false);
    if (lastGroup)
        lastGroup->jumpstep = 0;
    lastGroup = nullptr;
}

void EtAutoJumpAgent::ResetOld()
{
    lastStartTrigger = lastEndTrigger = nullptr;
    if (lastGroup)
        lastGroup->jumpstep = 0;
    lastGroup = nullptr;
}

void EtAutoJumpAgent::Reset()
{
    StopJump();
    ResetOld();
    LaunghJump = nullptr;
    LaunghJump2 = nullptr;
}

void EtAutoJumpAgent::Clean()
{
    // Comes first, since StopJump needs moveAgent to unlock it.
    Reset();
    moveAgent = nullptr;
}

#pragma once

#include "client/fight/agents/EtMoveAgent.h"
#include "client/scene/jumps/AutoJumpGroup.h"
#include "client/scene/jumps/AutoJumpLinks.h"

namespace VIrad::Scene
{

/// Has scripts play a jump when the player touches a gate. The gate where a jump has landed does not start the next.
class EtAutoJumpAgent : public Counted
{
    REGISTERED(EtAutoJumpAgent)

public:
    EtAutoJumpAgent(Transform* trans, EtMoveAgent* moAt) : m_transfrom(trans), moveAgent(moAt) {}

    Vector3 endPos{0};                     ///< where it lands
    Action<std::string /*id*/> LaunghJump; ///< for the older gates
    Action<std::int32_t /*code*/> LaunghJump2;
    std::int32_t entityType = -1;

    void OnColliderEnter(Collider* other);
    void Update();
    /// Scripts call it after the landing.
    void StopJump();
    void ResetOld();
    void Reset();
    void Clean();
    bool isGroupJump() const { return lastGroup; }
    /// No jump of a row is still to come.
    bool lastSkip() const { return !lastGroup || lastGroup->jumpFinish(); }

private:
    /// False at a gate that it came from.
    bool Enter(Transform* start, Transform* end, bool isWayBackNoted);
    void Begin();

    Ref<Transform> m_transfrom;
    Ref<EtMoveAgent> moveAgent;
    Ref<AutoJumpGroup> lastGroup;
    Ref<Transform> lastStartTrigger, lastEndTrigger;
    bool m_isJumpping = false;
};

} // namespace VIrad::Scene

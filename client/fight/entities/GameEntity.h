#pragma once

#include "client/fight/agents/EtAnimAgent.h"
#include "client/fight/agents/EtAutoJumpAgent.h"
#include "client/fight/agents/EtAvatarAgent.h"
#include "client/fight/agents/ETBoundAgent.h"
#include "client/fight/agents/EtEffectAgent.h"
#include "client/fight/agents/EtMoveAgent.h"
#include "client/fight/agents/FTMotionsAgent.h"
#include "client/fight/agents/MaterialAgents.h"
#include "client/fight/tick/MPObject.h"
#include "client/scene/camera/MMOCamera.h"
#include "engine/animation/ClipPlayer.h"

namespace VIrad::Scene
{

/// Entity in a fight, which scripts create, show, park and reuse. Agents hold its abilities; each is created when scripts
/// first ask for it. `Live` and `Dead` put it at the origin, unturned and with its own size: who comes back needs a place.
class GameEntity : public Mapfting::MPObject
{
    REGISTERED(GameEntity)

public:
    explicit GameEntity(const std::string& name);
    ~GameEntity() override;

    bool invalidAutoJump = false; ///< gates mean nothing to it
    // Size of its own collider.
    float boxRadius = 0.5f;
    float boxHeight = 1;

    /// Type 0 is the local player.
    void InitByLua(const std::string& sname, std::int32_t eType, const std::string& combineid);
    void Live(bool lanuchUpdate) override;
    void Dead() override;
    /// Ready for another use by the scripts, with its agents.
    void LuaReset();
    /// Ends the agents.
    void Dispose() override;
    /// Ends the agents and the entity's objects. It cannot be used again.
    void CSClean();
    void Update(float deltaTime, float time) override;

    const std::string& combineID() const { return m_combineID; }
    Transform* HeadBarTransfrom() const { return head_temp; }
    const std::string& stateName() const { return m_stateName; }
    void setStateName(const std::string& name);

    // The agents.
    EtMoveAgent* moveAgent();
    FTMotionsAgent* motionAgent();
    EtAvatarAnimAgent* avatarAgent();
    ETBoundAgent* bundAgent();
    EtTriggerAgent* triggerAgent();
    EtEffectAgent* effectAgent();
    EtConstraintAgent* constraintAgent();
    /// The callbacks play a jump, for gates of the older and the newer kind. It stands still until they call `StopJump`.
    EtAutoJumpAgent* GetSkipAgent(Action<std::string> launchFun, Action<std::int32_t> autoJumpFun);
    // These need a body.
    EtAnimAgent* aimAgent();
    EtReflectiveAgent* reflectiveAgent();
    EtDeadDissolveAgent* deadDissolveAgent();
    EtGhostEyeAgent* ghostEyeAgent();
    EtStoneAgent* stoneAgent();

    /// Hidden with `blimit`, it does not tell whether it is in view.
    void SetVisiblely(bool bol, bool blimit);
    /// Shows another model, counted from 1. The others lose their parts.
    void SwitchAvatar(std::int32_t num);
    /// Ends the agents of the body. The next ones are for the body that it has then.
    void ChangeBodyModel();
    /// Cancels what loads for the body's animation.
    void AnimLoadClean();

    Transform* CreateCameraPos();
    /// Moves the camera's anchor there, or back to the head.
    void TweenCameraPos(float time, Transform* target);
    ClipPlayer* GetPartAnimation(std::int32_t type);
    Collider* GetPartCollider(std::int32_t type);
    /// Gives it a collider of the part's size. False for the player.
    bool CorrectCollider(std::int32_t pType, float bodySize);
    void ResetBodyTrans();
    CharacterController* CreatBodyCharacterCtrl();
    /// Lets its floating texts rise from that bone.
    void UpdateHUDTextBone(std::int32_t parType, const std::string& boneName);

private:
    static constexpr std::int32_t c_body = XAvatarPart::c_body;

    void OnColliderEnter(Collider* collider);
    void OnSkeletonReplaced(Transform* skeleton);
    void OnSkeletonPlaced();
    void DropBodyAgents();
    void ForgetState();
    template <class T>
    T* OfBody(Ref<T>& agent);
    Collider* OwnCollider() const;
    template <class T>
    T& Fit();
    Transform* Make(const char* name, Vector3 place) const;

    std::string m_combineID;
    std::string m_stateName;
    std::int32_t m_entityType = -1; ///< -1 until it is set
    bool blive = false;
    bool visible = false;
    bool inScnece = false;
    Ref<MMOCamera> m_watcher; ///< follows a bone of the skeleton that is just being replaced
    Ref<Transform> m_watched; ///< that bone
    std::string m_watchedName;
    Ref<Transform> head_temp;
    Ref<Transform> camera_pos;
    Ref<Collider> mCollider;

    Ref<EtMoveAgent> m_moveAgent;
    Ref<FTMotionsAgent> m_motionAgent;
    Ref<EtAnimAgent> m_animAgent;
    Ref<EtAutoJumpAgent> m_autoJumpAgent;
    Ref<ETBoundAgent> m_bundAgent;
    Ref<EtAvatarAnimAgent> m_avatarAgent;
    Ref<EtTriggerAgent> m_triggerAgent;
    Ref<EtEffectAgent> m_effectAgent;
    Ref<EtConstraintAgent> m_constraintAgent;
    Ref<EtReflectiveAgent> m_reflectiveAgent;
    Ref<EtDeadDissolveAgent> m_deadDissolveAgent;
    Ref<EtGhostEyeAgent> m_ghostEyeAgent;
    Ref<EtStoneAgent> m_stoneAgent;
};

} // namespace VIrad::Scene

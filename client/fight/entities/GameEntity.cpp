/*
 * Builds one fight entity from agents that are created on first use, and exposes it to scripts.
 * The getters fill a new agent from the fields stored here, while `InitByLua`, `setStateName` and
 * the other setters push changes to agents that already exist; a value that both share has to
 * travel both ways. `LuaReset` prepares the entity for another use, `Dispose` ends the agents, and
 * `CSClean` destroys the objects as well. After that `m_object` is null, and the getters create
 * nothing more. Agents for animation and materials belong to the current body and are dropped by
 * `SwitchAvatar` and `ChangeBodyModel`.
 */
#include "client/fight/entities/GameEntity.h"

#include "client/core/EngineExtension.h"
#include "client/core/XCamera.h"
#include "client/fight/texts/EntityHead.h"
#include "engine/lua/LuaState.h"
#include "engine/objects/Register.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/tweening/Tweens.h"

using namespace VIrad::Scene;
using VIrad::Mapfting::MapFtingPro;
using VIrad::Mapfting::MPObject;

/// Table in which the scripts keep their entities.
static LuaTable& Total()
{
    // Created by the first reader. The reference that is returned lets the setter of `g_total`
    // replace the stored table for all later readers.
    static State<LuaTable> s_total;
    if (!s_total)
        s_total = LuaTable::New();
    return s_total;
}

REGISTER(GameEntity, MPObject)
{
    using E = GameEntity;
    const std::int64_t body = 1;
    c.Constructor<std::string>();
    c.Property<[]() { return Total(); }, [](const LuaTable& table) { Total() = table; }>("g_total");
    c.Field<&E::invalidAutoJump>("invalidAutoJump");
    c.Field<&E::boxRadius>("boxRadius");
    c.Field<&E::boxHeight>("boxHeight");
    c.Property<&E::combineID>("combineID");
    c.Property<&E::transform>("transfrom");
    c.Property<&E::HeadBarTransfrom>("HeadBarTransfrom");
    c.Property<&E::stateName, &E::setStateName>("stateName");
    c.Property<&E::moveAgent>("moveAgent");
    c.Property<&E::motionAgent>("motionAgent");
    c.Property<&E::aimAgent>("aimAgent");
    c.Property<&E::avatarAgent>("avatarAgent");
    c.Property<&E::bundAgent>("bundAgent");
    c.Property<&E::triggerAgent>("triggerAgent");
    c.Property<&E::effectAgent>("effectAgent");
    c.Property<&E::constraintAgent>("constraintAgent");
    c.Property<&E::reflectiveAgent>("reflectiveAgent");
    c.Property<&E::deadDissolveAgent>("deadDissolveAgent");
    c.Property<&E::ghostEyeAgent>("ghostEyeAgent");
    c.Property<&E::stoneAgent>("stoneAgent");
    c.Operation<&E::GetSkipAgent>("GetSkipAgent", {nullptr});
    c.Operation<&E::InitByLua>("InitByLua");
    c.Operation<&E::LuaReset>("LuaReset");
    c.Operation<&E::CSClean>("CSClean");
    c.Operation<&E::SetVisiblely>("SetVisiblely");
    c.Operation<&E::SwitchAvatar>("SwitchAvatar");
    c.Operation<&E::ChangeBodyModel>("ChangeBodyModel");
    c.Operation<&E::AnimLoadClean>("AnimLoadClean");
    c.Operation<&E::CreateCameraPos>("CreateCameraPos");
    c.Operation<&E::TweenCameraPos>("TweenCameraPos", {1.0, nullptr});
    c.Operation<&E::GetPartAnimation>("GetPartAnimation", {body});
    c.Operation<&E::GetPartCollider>("GetPartCollider", {body});
    c.Operation<&E::CorrectCollider>("CorrectCollider", {1.0});
    c.Operation<&E::ResetBodyTrans>("ResetBodyTrans");
    c.Operation<&E::CreatBodyCharacterCtrl>("CreatBodyCharacterCtrl");
    c.Operation<&E::UpdateHUDTextBone>("UpdateHUDTextBone");
}

// Lifetime

static constexpr Vector3 c_head(0, 3.5f, 0);

// Adds a child to the entity's object; `place` is relative to the entity, so the child moves with
// it. `m_object` has to exist: the constructor sets it first, the other callers check it.
Transform* GameEntity::Make(const char* name, Vector3 place) const
{
    Transform* made = SceneObject::Make(name, transform())->transform();
    made->setLocalPosition(place);
    return made;
}

// The head anchor is only created here. It is registered for texts in `InitByLua`, once there is
// an ID to register it under.
GameEntity::GameEntity(const std::string& name)
{
    m_object = SceneObject::Make(name, MapFtingPro::instance()->entityParent());
    head_temp = Make(EntityHeadBarBones::c_anchor, c_head);
    SetShown(true);
}

// A virtual call from a destructor stays in this class, so `CSClean` reaches the `Dispose` below
// even if a derived entity overrides it.
GameEntity::~GameEntity()
{
    CSClean();
}

// Gives the entity its identity and hands it to the agents that exist. Agents created later read
// the same values from the fields in their getters, so this may run before or after scripts first
// ask for them.
void GameEntity::InitByLua(const std::string& sname, std::int32_t eType, const std::string& combineid)
{
    if (!m_object)
        return;
    // Has to come before `m_combineID` changes, because the anchor is still registered under the
    // old ID.
    EntityHeadBarBones::RemoveItem(m_combineID, head_temp);
    m_object->setName(sname);
    m_combineID = combineid;
    m_entityType = eType;
    EntityHeadBarBones::AddItem(combineid, head_temp);
    // The player counts as in view from the start, since `Update` runs the bound agent only for
    // types from 1 up. For other types the flag keeps its value here.
    if (eType == 0)
        inScnece = true;
    if (m_moveAgent)
        m_moveAgent->entityType = eType;
    if (m_avatarAgent)
    {
        m_avatarAgent->setEntityType(eType);
        m_avatarAgent->entityName = sname;
        m_avatarAgent->m_combineID = combineid;
    }
    if (m_autoJumpAgent)
        m_autoJumpAgent->entityType = eType;
    if (m_bundAgent)
        m_bundAgent->entityType = eType;
    // Called after `m_entityType` is set, because the getter chooses the trigger's class by it and
    // replaces one of the wrong class. The object was checked above, so the result is not null.
    triggerAgent()->combineID = combineid;
    triggerAgent()->entityType = eType;
    triggerAgent()->inScnece = inScnece;
}

// Counterpart of `Dead`: the object is switched on and moved from the parked entities to the
// living ones. A trigger that does not exist yet gets `blive` from its getter later.
void GameEntity::Live(bool lanuchUpdate)
{
    if (!m_object)
        return;
    m_object->SetActive(true);
    MapFtingPro::Place(m_object, MapFtingPro::instance()->entityParent());
    SetShown(true);
    MPObject::Live(lanuchUpdate);
    blive = true;
    if (m_triggerAgent)
        m_triggerAgent->live = true;
}

void GameEntity::Dead()
{
    // The base class is told even if the object is already gone; only the rest needs the object.
    MPObject::Dead();
    if (!m_object)
        return;
    m_object->SetActive(false);
    MapFtingPro::Place(m_object, MapFtingPro::instance()->entityDead());
    blive = false;
    if (m_triggerAgent)
        m_triggerAgent->live = false;
    SetShown(false);
}

// Empties the member before `Clean` runs, so code that `Clean` reaches sees no agent instead of
// one that is half ended. The local reference keeps the agent alive until then. A null agent is
// skipped, so ending twice does nothing the second time.
template <class T>
static void End(Ref<T>& agent)
{
    if (const Ref<T> ended = std::exchange(agent, nullptr))
        ended->Clean();
}

// Agents mostly stay and are only reset, so the next use need not create them again. The type and
// the combine ID stay too, but the head anchor is unregistered until `InitByLua` registers it
// again.
void GameEntity::LuaReset()
{
    EntityHeadBarBones::RemoveItem(m_combineID, head_temp);
    const auto reset = [](const auto& agent)
    {
        if (agent)
            agent->Reset();
    };
    reset(m_bundAgent);
    if (m_triggerAgent)
        m_triggerAgent->Resetx();
    reset(m_autoJumpAgent);
    reset(m_moveAgent);
    reset(m_motionAgent);
    reset(m_effectAgent);
    reset(m_reflectiveAgent);
    reset(m_ghostEyeAgent);
    // These keep the first colour and stone that they were given.
    End(m_deadDissolveAgent);
    End(m_stoneAgent);
    reset(m_animAgent);
    // Set after the reset, so that a slowed or hastened animation does not carry over into the
    // next use.
    if (m_animAgent)
        m_animAgent->SetSpeed(1);
    if (m_avatarAgent)
    {
        m_avatarAgent->ResetEx();
        m_avatarAgent->ResetLook();
    }
    if (m_constraintAgent)
        m_constraintAgent->Resetx();
    ForgetState();
}

// Clears the flags and the copies that agents hold. The player's `inScnece` becomes false as well,
// until `InitByLua` sets it again.
void GameEntity::ForgetState()
{
    invalidAutoJump = visible = inScnece = false;
    if (m_triggerAgent)
        m_triggerAgent->visible = m_triggerAgent->inScnece = false;
    // Through the setter rather than the field, so that the trigger and the avatar forget the name
    // too.
    setStateName("");
    for (const Ref<Transform>& anchor : {head_temp, camera_pos})
        if (anchor)
        {
            // A tween still running would pull the anchor away again after it is put back at the
            // head's default place.
            Tweens::Kill(anchor.get());
            anchor->SetLocal(c_head, c_identity, c_one);
        }
}

// `ForgetState` comes first because it writes to the trigger and the avatar, which are let go
// further down. The entity's own object stays.
void GameEntity::Dispose()
{
    RemoveFrame();
    ForgetState();
    EntityHeadBarBones::RemoveItem(m_combineID, head_temp);
    DropBodyAgents();
    End(m_autoJumpAgent);
    End(m_moveAgent);
    End(m_bundAgent);
    // Taken before the avatar agent ends, as there is no other reference to the "AVATAR" child
    // here. Its getter makes a new child for each new agent, so the old one has to be destroyed.
    const Ref<Transform> models = m_avatarAgent ? m_avatarAgent->transform() : nullptr;
    End(m_avatarAgent);
    if (models)
        ::Destroy(models->sceneObject());
    End(m_motionAgent);
    End(m_effectAgent);
    End(m_stoneAgent);
    // The trigger and the constraint are components on the entity's object. They are reset and let
    // go, not destroyed.
    if (const Ref<EtTriggerAgent> trigger = std::exchange(m_triggerAgent, nullptr))
        trigger->Resetx();
    if (const Ref<EtConstraintAgent> constraint = std::exchange(m_constraintAgent, nullptr))
        constraint->Resetx();
}

// The agents end while the object still exists; only then is it destroyed. The references to its
// children and collider are dropped along with it.
void GameEntity::CSClean()
{
    Dispose();
    if (m_object)
        ::Destroy(m_object); // and with it what holds this one
    m_object = nullptr;
    head_temp = camera_pos = nullptr;
    mCollider = nullptr;
}

// The order matters: the bound agent runs before its `m_inScreen` is copied, so the trigger works
// with this frame's value and not the last one's.
void GameEntity::Update(float deltaTime, float time)
{
    // Scripts may end it, or any agent, in each of these steps.
    const auto step = [&](const auto& agent, auto... arguments)
    {
        // The copy keeps the agent alive through its own update even if a script clears the member
        // meanwhile. `m_object` is tested before each step, so nothing more runs here once the
        // entity has been cleaned.
        if (const auto kept = agent; kept && m_object)
            kept->Update(arguments...);
    };
    if (m_entityType >= 1)
        step(m_bundAgent);
    if (m_triggerAgent && m_bundAgent)
        m_triggerAgent->inScnece = m_bundAgent->m_inScreen;
    step(m_moveAgent, deltaTime, time);
    step(m_reflectiveAgent, deltaTime, time);
    step(m_deadDissolveAgent, deltaTime, time);
    if (const Ref<EtTriggerAgent> trigger = m_triggerAgent)
        trigger->UpdateEx();
    // This agent takes the time first and the step second, the reverse of the others. Both are
    // floats, so the compiler would not notice a swap.
    step(m_motionAgent, time, deltaTime);
    step(m_autoJumpAgent);
}

// Trigger and avatar hold copies of the name. If either is missing now, its getter copies
// `m_stateName` when it is created.
void GameEntity::setStateName(const std::string& name)
{
    m_stateName = name;
    if (m_triggerAgent)
        m_triggerAgent->stateName = name;
    if (m_avatarAgent)
        m_avatarAgent->stateName = name;
}

// Agents

EtMoveAgent* GameEntity::moveAgent()
{
    // The pattern of the getters: create once, and give null when there is neither an agent nor an
    // object to create it for.
    if (!m_moveAgent && m_object)
    {
        m_moveAgent = New<EtMoveAgent>(m_object);
        m_moveAgent->entityType = m_entityType;
    }
    return m_moveAgent;
}

FTMotionsAgent* GameEntity::motionAgent()
{
    if (!m_motionAgent && m_object)
        m_motionAgent = New<FTMotionsAgent>(transform());
    return m_motionAgent;
}

// The new agent gets everything that `InitByLua` and `setStateName` would have pushed had it
// existed then.
EtAvatarAnimAgent* GameEntity::avatarAgent()
{
    if (!m_avatarAgent && m_object)
    {
        m_avatarAgent = New<EtAvatarAnimAgent>(Make("AVATAR", c_zero), m_entityType);
        m_avatarAgent->setEntityType(m_entityType);
        m_avatarAgent->entityName = m_object->name();
        m_avatarAgent->m_combineID = m_combineID;
        m_avatarAgent->stateName = m_stateName;
        // The two events enclose a change of skeleton: the first lets effects and camera leave the
        // old one, the second attaches them to the new one.
        m_avatarAgent->onSkeletonReplaced.Add(this, &GameEntity::OnSkeletonReplaced);
        m_avatarAgent->onSkeletonPlaced.Add(this, &GameEntity::OnSkeletonPlaced);
    }
    return m_avatarAgent;
}

ETBoundAgent* GameEntity::bundAgent()
{
    if (!m_bundAgent && m_object)
        m_bundAgent = New<ETBoundAgent>(transform(), m_entityType);
    return m_bundAgent;
}

// The player needs a `LocalEtTriggerAgent`, everybody else the plain class. Asked while the type
// is -1, this creates the plain one; after `InitByLua` with type 0 the cast fails, `isPlayer` is
// true, and the trigger is replaced.
EtTriggerAgent* GameEntity::triggerAgent()
{
    const bool isPlayer = m_entityType == 0;
    if (!m_object ||
        (m_triggerAgent && isPlayer == (dynamic_cast<LocalEtTriggerAgent*>(m_triggerAgent.get()) != nullptr)))
        return m_triggerAgent;
    if (m_triggerAgent)
        ::DestroyNow(m_triggerAgent); // from before it became the player, or somebody else
    if (isPlayer)
    {
        m_triggerAgent = EngineExtension::TryAddComponent<LocalEtTriggerAgent>(*m_object);
        // Only the player's trigger reports what it enters, since only the player jumps at gates.
        m_triggerAgent->GetTriggerEnter.Add(this, &GameEntity::OnColliderEnter);
    }
    else
        m_triggerAgent = EngineExtension::TryAddComponent<EtTriggerAgent>(*m_object);
    // `Live`, `SetVisiblely` and `setStateName` reach only a trigger that exists, so a new one has
    // to catch up from the fields.
    m_triggerAgent->live = blive;
    m_triggerAgent->visible = visible;
    m_triggerAgent->inScnece = inScnece;
    m_triggerAgent->stateName = m_stateName;
    return m_triggerAgent;
}

EtEffectAgent* GameEntity::effectAgent()
{
    if (!m_effectAgent && m_object)
        m_effectAgent = New<EtEffectAgent>(transform());
    return m_effectAgent;
}

// Checks whether the main camera follows a bone of the skeleton that is leaving. The bone's name
// is noted, because the new skeleton has other objects and the name is what links the two. A null
// `m_watcher` afterwards means that there is nothing to restore.
void GameEntity::OnSkeletonReplaced(Transform* skeleton)
{
    if (m_effectAgent)
        m_effectAgent->LeaveSkeleton(skeleton);
    const Camera* eye = XCamera::mainCamera();
    m_watcher = eye ? eye->sceneObject()->GetComponentInParent<MMOCamera>(true) : nullptr;
    m_watched = m_watcher ? m_watcher->m_Target : nullptr;
    if (m_watched && m_watched->IsChildOf(skeleton))
        m_watchedName = m_watched->name();
    else
        m_watcher = nullptr;
}

void GameEntity::OnSkeletonPlaced()
{
    if (m_effectAgent)
        m_effectAgent->FindBones();
    // Taken out of the member, so one replacement turns the camera once at most.
    const Ref<MMOCamera> watcher = std::exchange(m_watcher, nullptr);
    if (watcher && watcher->m_Target == m_watched && m_object) // scripts may have turned it elsewhere
        watcher->m_Target = EtEffectAgent::BoneOf(*transform(), m_watchedName);
}

EtConstraintAgent* GameEntity::constraintAgent()
{
    if (!m_constraintAgent && m_object)
        m_constraintAgent = EngineExtension::TryAddComponent<EtConstraintAgent>(*m_object);
    return m_constraintAgent;
}

// Creates the move agent too if needed, as jumping depends on it. Both callbacks are overwritten
// on every call, so leaving one empty removes the earlier one.
EtAutoJumpAgent* GameEntity::GetSkipAgent(Action<std::string> launchFun, Action<std::int32_t> autoJumpFun)
{
    if (!m_autoJumpAgent && m_object)
        m_autoJumpAgent = New<EtAutoJumpAgent>(transform(), moveAgent());
    if (m_autoJumpAgent)
    {
        m_autoJumpAgent->LaunghJump = std::move(launchFun);
        m_autoJumpAgent->LaunghJump2 = std::move(autoJumpFun);
        m_autoJumpAgent->entityType = m_entityType;
    }
    return m_autoJumpAgent;
}

// Entering a gate has no effect until `GetSkipAgent` has been called once, or while
// `invalidAutoJump` is set.
void GameEntity::OnColliderEnter(Collider* collider)
{
    if (m_autoJumpAgent && !invalidAutoJump && m_entityType == 0)
        m_autoJumpAgent->OnColliderEnter(collider);
}

// Null until the body has a skeleton, so callers have to be ready for that. The agent is tied to
// one skeleton object: if the body has another by now, or the animator is gone, the old agent ends
// and a new one starts on the current skeleton.
EtAnimAgent* GameEntity::aimAgent()
{
    const XAvatarPart* body = avatarAgent() ? m_avatarAgent->GetPart(c_body) : nullptr;
    if (!body || !body->transformSkeleton())
        return nullptr;
    SceneObject* skeleton = body->transformSkeleton()->sceneObject();
    if (m_animAgent && (!m_animAgent->animator() || m_animAgent->animator()->sceneObject() != skeleton))
        End(m_animAgent); // that of another body
    if (!m_animAgent)
    {
        m_animAgent = New<EtAnimAgent>();
        m_animAgent->InitAnimator(skeleton);
    }
    return m_animAgent;
}

// Shared by the material agents. Unlike `aimAgent` it keeps an existing agent and hands it the
// current renderer on every call, so a changed mesh is picked up when the agent is next asked for.
// Null while the body has no skinned renderer, even if the agent exists.
template <class T>
T* GameEntity::OfBody(Ref<T>& agent)
{
    const XAvatarPart* body = avatarAgent() ? m_avatarAgent->GetPart(c_body) : nullptr;
    SkinnedMeshRenderer* renderer = body ? body->skinnedMeshRenderer() : nullptr;
    if (!renderer)
        return nullptr;
    if (!agent)
        agent = New<T>();
    agent->setRenderer(renderer);
    return agent;
}

EtReflectiveAgent* GameEntity::reflectiveAgent()
{
    return OfBody(m_reflectiveAgent);
}

EtDeadDissolveAgent* GameEntity::deadDissolveAgent()
{
    return OfBody(m_deadDissolveAgent);
}

EtGhostEyeAgent* GameEntity::ghostEyeAgent()
{
    return OfBody(m_ghostEyeAgent);
}

EtStoneAgent* GameEntity::stoneAgent()
{
    return OfBody(m_stoneAgent);
}

// The stone agent is not among them: it outlasts a change of model and gets the new renderer at
// the next call of `stoneAgent`.
void GameEntity::DropBodyAgents()
{
    End(m_animAgent);
    End(m_reflectiveAgent);
    End(m_deadDissolveAgent);
    End(m_ghostEyeAgent);
}

// Materials and visibility

void GameEntity::SetVisiblely(bool bol, bool blimit)
{
    // With an object both getters below give an agent, so their results are used unchecked.
    if (!m_object)
        return;
    avatarAgent()->SetVisible(bol);
    visible = bol;
    if (m_triggerAgent)
        m_triggerAgent->visible = bol;
    // The limit holds only while hidden: (false, true) sets it, (true, true) lifts it.
    bundAgent()->SetLimit(blimit && !bol);
}

// The agents of the body end before another model is shown, while the body they worked on is still
// the current one.
void GameEntity::SwitchAvatar(std::int32_t num)
{
    DropBodyAgents();
    if (avatarAgent())
        m_avatarAgent->ShowModel(num);
}

void GameEntity::ChangeBodyModel()
{
    DropBodyAgents();
}

void GameEntity::AnimLoadClean()
{
    if (m_animAgent)
        m_animAgent->Reset();
}

Transform* GameEntity::CreateCameraPos()
{
    // Starts at the place that the head has now. Later calls give the same anchor, wherever it has
    // moved.
    if (!camera_pos && m_object)
        camera_pos = Make("Camera_pos", head_temp->localPosition());
    return camera_pos;
}

void GameEntity::TweenCameraPos(float time, Transform* target)
{
    if (!CreateCameraPos())
        return;
    Tweens::Kill(camera_pos.get()); // it may still be on its way to another place
    // The target's world position is read once, so a target that moves on is not followed. The way
    // back below uses a local position instead and so stays right while the entity moves.
    if (target)
        Tweens::Position(*camera_pos, target->position(), time);
    else
        Tweens::LocalPosition(*camera_pos, head_temp->localPosition(), time);
}

// If the bone is not found, the earlier registration stays. `InitByLua` registers the anchor
// without a bone again.
void GameEntity::UpdateHUDTextBone(std::int32_t parType, const std::string& boneName)
{
    Transform* bone = avatarAgent() ? m_avatarAgent->GetBone(parType, boneName) : nullptr;
    if (!bone)
        return;
    EntityHeadBarBones::RemoveItem(m_combineID, head_temp);
    EntityHeadBarBones::AddItem(m_combineID, head_temp, bone);
}

// Body parts and bones

/// Searches the part's skeleton first, then its mesh.
template <class F>
static auto InPart(EtAvatarAnimAgent* avatar, std::int32_t type, F&& find)
    -> decltype(find(std::declval<SceneObject&>()))
{
    // A part may lack either model, so each is tested. The result type is that of `find`, which
    // lets one search serve both clip players and colliders.
    const XAvatarPart* part = avatar ? avatar->GetPart(type) : nullptr;
    if (!part)
        return nullptr;
    for (const Transform* model : {part->transformSkeleton(), part->transformMesh()})
        if (auto* found = model ? find(*model->sceneObject()) : nullptr)
            return found;
    return nullptr;
}

ClipPlayer* GameEntity::GetPartAnimation(std::int32_t type)
{
    return InPart(avatarAgent(), type, [](SceneObject& model) { return model.GetComponent<ClipPlayer>(); });
}

// Looks into the children of each model as well, while `GetPartAnimation` looks only at the
// model's own object.
Collider* GameEntity::GetPartCollider(std::int32_t type)
{
    return InPart(avatarAgent(), type,
                  [](SceneObject& model) { return model.GetComponentInChildren<Collider>(true); });
}

void GameEntity::ResetBodyTrans()
{
    const XAvatarPart* body = avatarAgent() ? m_avatarAgent->GetPart(c_body) : nullptr;
    // Only place and rotation are reset; the scale is passed back unchanged so that the body keeps
    // its size.
    if (body && body->transformSkeleton())
        body->transformSkeleton()->SetLocal(c_zero, c_identity, body->transformSkeleton()->localScale());
}

CharacterController* GameEntity::CreatBodyCharacterCtrl()
{
    // Reads the member and not the getter, so asking for a controller does not create an avatar.
    // Without a skeleton the move agent is given null.
    const XAvatarPart* body = m_avatarAgent ? m_avatarAgent->GetPart(c_body) : nullptr;
    if (!moveAgent())
        return nullptr;
    return m_moveAgent->CreatCharacterCtrl(
        body && body->transformSkeleton() ? body->transformSkeleton()->sceneObject() : nullptr);
}

/// Collider on the entity's object that is no character controller.
Collider* GameEntity::OwnCollider() const
{
    // A character controller is a collider too. If it were returned, `CorrectCollider` would take
    // it for the entity's own and replace it.
    for (const Ref<Component>& collider : m_object->GetComponents(ClassOf<Collider>()))
        if (!dynamic_cast<CharacterController*>(collider.get()))
            return static_cast<Collider*>(collider.get());
    return nullptr;
}

/// The entity's own collider, replaced if it is of another kind.
template <class T>
T& GameEntity::Fit()
{
    if (auto* fitting = dynamic_cast<T*>(mCollider.get()))
        return *fitting;
    // Destroyed at once, so that the object does not carry the old and the new collider side by
    // side.
    if (mCollider)
        ::DestroyNow(mCollider);
    auto* made = m_object->AddComponent<T>();
    mCollider = made;
    return *made;
}

// Copies the measures of the part's collider to one on the entity's object. A capsule part with
// radius 0.4, height 1.8 and centre y 0.9 and a `bodySize` of 2 gives radius 0.8, height 3.6 and
// centre y 1.8. Without a part the fallback is a box of 1.5 by 1 by 1.5.
bool GameEntity::CorrectCollider(std::int32_t pType, float bodySize)
{
    if (m_entityType == 0 || !m_object)
        return false;
    boxRadius = 1.5f;
    boxHeight = 1;
    mCollider = OwnCollider();
    Collider* part = GetPartCollider(pType);
    // The part's collider is switched off, so the entity's own takes its place instead of adding
    // to it.
    if (part)
        part->setEnabled(false);
    const auto* round = dynamic_cast<RoundCollider*>(part);
    const auto* box = dynamic_cast<BoxCollider*>(part);
    Vector3 center(0, 0.5f, 0);
    if (round || box)
        center = round ? round->center() : box->center();
    if (round)
    {
        boxRadius = round->radius() * bodySize;
        boxHeight = round->height() * bodySize;
    }
    // Only the height of the centre grows with the body; x and z stay as the part has them.
    center.y *= bodySize;
    // Other round colliders have set the two sizes above as well, but they end up as a box.
    if (dynamic_cast<CapsuleCollider*>(part))
    {
        auto& own = Fit<CapsuleCollider>();
        own.setCenter(center);
        own.setRadius(boxRadius);
        own.setHeight(boxHeight);
    }
    else
    {
        auto& own = Fit<BoxCollider>();
        own.setCenter(center);
        own.setSize(box ? box->size() : Vector3(boxRadius, boxHeight, boxRadius));
        if (box)
        {
            boxRadius = box->size().x * bodySize;
            boxHeight = box->size().y * bodySize;
        }
    }
    // `Fit` has set `mCollider` in both branches. A reused collider may have been a trigger or
    // disabled, so both are set anew.
    mCollider->setTrigger(false);
    mCollider->setEnabled(true);
    return true;
}

// Animation speed, for scripts

struct MapftingUtil
{
    REGISTERED_VALUE(MapftingUtil)
};

REGISTER(MapftingUtil)
{
    // Reaches the states that the player has at the time of the call. A null player is ignored.
    c.Operation<[](ClipPlayer* animation, float speed)
                {
                    if (animation)
                        for (const Ref<ClipState>& state : animation->states())
                            state->speed = speed;
                }>("SetAnimationSpeed");
}

/*
 * Gives the objects of the level their common behaviour: tracking whether they are in view,
 * finding the floor, and driving a main animator together with its sub-animators. FixedUpdate is
 * the centre: it matches the animators to the pause, watches the borders of the view, and in a
 * running game raises the first-step and distance events. Two flags shared by FixedUpdate,
 * OnOutOfSight and ResetCheckOutOfSight make leaving the view a single event. Components are
 * looked up in OnCreate and may be null, so the methods test them before use. The registrations
 * open the fields, events and overloads to level data and scripts.
 */
#include "client/minigame/TEntity.h"

#include "client/minigame/TBlockRoot.h"
#include "client/minigame/TBlockUtility.h"
#include "client/minigame/TPlayerEntity.h"
#include "engine/animation/AskedNames.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Random.h"
#include "engine/objects/Register.h"

using namespace TinyGame;

REGISTER_ENUM(OutOfSightType)
{
    c.Value("None", OutOfSightType::None);
    c.Value("Left", OutOfSightType::Left);
    c.Value("Right", OutOfSightType::Right);
    c.Value("Bottom", OutOfSightType::Bottom);
    c.Value("Top", OutOfSightType::Top);
}

// These are defined ahead of the registration that reads them: within one source file, such values
// are set up from top to bottom.
const int TEntityDefine::ANIME_HASH_IDLE_HOLD_0 = AskedNames::Own("Idle_hold_0");
const int TEntityDefine::ANIME_HASH_IDLE_HOLD_1 = AskedNames::Own("Idle_hold_1");
const int TEntityDefine::ANIME_HASH_JUMP = AskedNames::Own("Jump");
const int TEntityDefine::ANIME_HASH_JUMP_INT_VALUE = AskedNames::Own("JumpIntValue");
const int TEntityDefine::ANIME_HASH_JUMP_COUNT = AskedNames::Own("JumpCount");
const int TEntityDefine::ANIME_HASH_JUMP_STATE = AskedNames::Own("JumpState");
const int TEntityDefine::ANIME_HASH_DASH_STATE = AskedNames::Own("DashState");
const int TEntityDefine::ANIME_HASH_MOVE = AskedNames::Own("Move");
const int TEntityDefine::ANIME_HASH_DEAD_STATE = AskedNames::Own("DeadState");
const int TEntityDefine::ANIME_HASH_HURT_STATE = AskedNames::Own("HurtState");
const int TEntityDefine::ANIME_HASH_ATTACK_TRIGGER = AskedNames::Own("AttackTrigger");

REGISTER(TEntityDefine)
{
    c.Static<&TEntityDefine::MODEL_ROOT_NAME>("MODEL_ROOT_NAME");
    c.Constant("KD_DASH_TRIGGER", std::string(TEntityDefine::KD_DASH_TRIGGER));
    c.Constant("KD_ANTIGRAVITY", std::string(TEntityDefine::KD_ANTIGRAVITY));
    c.Constant("KD_TINYGRAVITY", std::string(TEntityDefine::KD_TINYGRAVITY));
    c.Constant("KD_JUMP", std::string(TEntityDefine::KD_JUMP));
    c.Constant("ANIME_HASH_IDLE_HOLD_0", std::int64_t(TEntityDefine::ANIME_HASH_IDLE_HOLD_0));
    c.Constant("ANIME_HASH_IDLE_HOLD_1", std::int64_t(TEntityDefine::ANIME_HASH_IDLE_HOLD_1));
    c.Constant("ANIME_HASH_JUMP", std::int64_t(TEntityDefine::ANIME_HASH_JUMP));
    c.Constant("ANIME_HASH_JUMP_INT_VALUE", std::int64_t(TEntityDefine::ANIME_HASH_JUMP_INT_VALUE));
    c.Constant("ANIME_HASH_JUMP_COUNT", std::int64_t(TEntityDefine::ANIME_HASH_JUMP_COUNT));
    c.Constant("ANIME_HASH_JUMP_STATE", std::int64_t(TEntityDefine::ANIME_HASH_JUMP_STATE));
    c.Constant("ANIME_HASH_DASH_STATE", std::int64_t(TEntityDefine::ANIME_HASH_DASH_STATE));
    c.Constant("ANIME_HASH_MOVE", std::int64_t(TEntityDefine::ANIME_HASH_MOVE));
    c.Constant("ANIME_HASH_DEAD_STATE", std::int64_t(TEntityDefine::ANIME_HASH_DEAD_STATE));
    c.Constant("ANIME_HASH_HURT_STATE", std::int64_t(TEntityDefine::ANIME_HASH_HURT_STATE));
    c.Constant("ANIME_HASH_ATTACK_TRIGGER", std::int64_t(TEntityDefine::ANIME_HASH_ATTACK_TRIGGER));
}

REGISTER(TEntity, Component)
{
    c.Field<&TEntity::boxCollider2d>("boxCollider2d");
    c.Field<&TEntity::capsuleCollider2d>("capsuleCollider2d");
    c.Field<&TEntity::platformEffector2D>("platformEffector2D");
    c.Field<&TEntity::spriteRenderer>("spriteRenderer");
    c.Field<&TEntity::mainAnimator>("mainAnimator");
    c.Field<&TEntity::subAnimators>("subAnimators");
    c.Field<&TEntity::floorPoint>("floorPoint");
    c.Field<&TEntity::lastFloorObject>("lastFloorObject");
    c.Field<&TEntity::m_ModelRoot>("m_ModelRoot", Marks::Content);
    c.Field<&TEntity::modelRoot_localPosition>("modelRoot_localPosition");
    c.Field<&TEntity::modelRoot_localEulerAngles>("modelRoot_localEulerAngles");
    c.Field<&TEntity::modelRoot_localScale>("modelRoot_localScale");
    c.Callback<&TEntity::onCollisionEnter2D>("onCollisionEnter2D");
    c.Callback<&TEntity::onCollisionExit2D>("onCollisionExit2D");
    c.Callback<&TEntity::onCollisionStay2D>("onCollisionStay2D");
    c.Callback<&TEntity::onTriggerEnter2D>("onTriggerEnter2D");
    c.Callback<&TEntity::onTriggerExit2D>("onTriggerExit2D");
    c.Callback<&TEntity::onUpdateDistanceFromPlayer>("onUpdateDistanceFromPlayer");
    c.Callback<&TEntity::onOutOfSight>("onOutOfSight");
    c.Callback<&TEntity::onCallbackFromLua>("onCallbackFromLua");
    c.Callback<&TEntity::onAnimationClipEvent>("onAnimationClipEvent");
    c.Callback<&TEntity::onFixedUpdateBegin>("onFixedUpdateBegin");
    c.Callback<&TEntity::onEntityEvent>("onEntityEvent");
    c.Field<&TEntity::m_outOfSightTrigger>("m_outOfSightTrigger");
    c.Field<&TEntity::m_onFixedUpdateBeginTrigger>("m_onFixedUpdateBeginTrigger", Marks::ReadWrite);
    c.Unused({"m_onFixedUpdateBeginTrigger"}); // each copy starts with the defaults
    c.Field<&TEntity::randomIdleAnimaNormalizedTime>("randomIdleAnimaNormalizedTime");
    c.Field<&TEntity::block>("block");
    c.Field<&TEntity::simulatedX>("simulatedX");
    c.Field<&TEntity::simulatedY>("simulatedY");
    c.Field<&TEntity::ExceptOutOfSightType>("ExceptOutOfSightType");
    c.Field<&TEntity::OutOfSightOffset>("OutOfSightOffset");
    c.Field<&TEntity::isOutOfSight>("isOutOfSight");
    c.Static<&TEntity::RaycastHit2DDistance>("RaycastHit2DDistance");
    c.Property<&TEntity::ModelRoot>("ModelRoot");
    c.Property<&TEntity::distanceFromPlayer>("distanceFromPlayer");
    c.Property<&TEntity::blockRoot>("blockRoot");
    c.Property<&TEntity::simulated, &TEntity::setSimulated>("simulated");
    c.Operation<&TEntity::OnDestroyBlock>("OnDestroyBlock");
    c.Operation<&TEntity::OnStateChange>("OnStateChange");
    c.Operation<&TEntity::ResetCheckOutOfSight>("ResetCheckOutOfSight");
    c.Operation<Overload<OutOfSightType&>(&TEntity::OutOfSight)>("OutOfSight");
    c.Operation<Overload<OutOfSightType, OutOfSightType&>(&TEntity::OutOfSight)>("OutOfSight");
    c.Operation<&TEntity::GetCurrentOutOfSightType>("GetCurrentOutOfSightType");
    c.Operation<&TEntity::OnOutOfSight>("OnOutOfSight");
    c.Operation<&TEntity::OnAnimationClipEvent>("OnAnimationClipEvent");
    c.Operation<&TEntity::OnFixedUpdateBegin>("OnFixedUpdateBegin");
    // The function belongs to no single entity. The unused first parameter lets scripts call it on
    // one like the other operations, as with the two checks below.
    c.Operation<[](TEntity&, std::int32_t eventType, LuaTable table)
                { DispatchEntityEvent(eventType, table); }>("DispatchEntityEvent");
    c.Operation<[](TEntity&) { return IsVaild(); }>("IsVaild");
    c.Operation<[](TEntity&, Collider2D* collider) { return IsColliderVaild(collider); }>("IsColliderVaild");
    c.Operation<&TEntity::GetCurrentFloorHit>("GetCurrentFloorHit");
    c.Operation<&TEntity::GetCurrentFloorCollider>("GetCurrentFloorCollider");
    c.Operation<&TEntity::Animator_SetEnabled>("Animator_SetEnabled");
    // Names and hashes share one operation name, and both forms need the same defaults, so that a
    // call behaves alike whichever it uses.
    c.Operation<Overload<int, int, float>(&TEntity::Animator_Play)>("Animator_Play", {std::int64_t(-1), 0.0});
    c.Operation<Overload<const std::string&, int, float>(&TEntity::Animator_Play)>("Animator_Play",
                                                                                   {std::int64_t(-1), 0.0});
    c.Operation<Overload<int>(&TEntity::Animator_SetTrigger)>("Animator_SetTrigger");
    c.Operation<Overload<const std::string&>(&TEntity::Animator_SetTrigger)>("Animator_SetTrigger");
    c.Operation<Overload<int, std::int32_t>(&TEntity::Animator_SetInt)>("Animator_SetInt");
    c.Operation<Overload<const std::string&, std::int32_t>(&TEntity::Animator_SetInt)>("Animator_SetInt");
    c.Operation<Overload<int, float>(&TEntity::Animator_SetFloat)>("Animator_SetFloat");
    c.Operation<Overload<const std::string&, float>(&TEntity::Animator_SetFloat)>("Animator_SetFloat");
    c.Operation<&TEntity::Animator_SetSpeed>("Animator_SetSpeed", {1.0});
    c.Operation<&TEntity::Animator_AddSubAnimator>("Animator_AddSubAnimator");
    c.Operation<&TEntity::CheckAniamtor>("CheckAniamtor");
    c.Operation<&TEntity::InitPlatformEffector2D>("InitPlatformEffector2D");
    c.Operation<&TEntity::ChangeColliderMask>("ChangeColliderMask");
}

REGISTER(EntityEventParams)
{
    c.Field<&EntityEventParams::intValue>("intValue");
    c.Field<&EntityEventParams::floatValue>("floatValue");
    c.Field<&EntityEventParams::stringValue>("stringValue");
    c.Field<&EntityEventParams::boolValue>("boolValue");
    c.Field<&EntityEventParams::vec3Value>("vec3Value");
    c.Field<&EntityEventParams::entity>("entity");
    c.Field<&EntityEventParams::block>("block");
    c.Operation<&EntityEventParams::ToLuaTable>("ToLuaTable");
}

LuaTable EntityEventParams::ToLuaTable() const
{
    LuaTable table;
    // While there are no scripts the blank table is returned, and nothing is written to it.
    if (!TBlockUtility::GetTable(table))
        return table;
    table.Set("intValue", intValue);
    table.Set("floatValue", floatValue);
    table.Set("stringValue", stringValue);
    table.Set("boolValue", boolValue);
    table.Set("entity", entity);
    table.Set("block", block);
    return table;
}

void TEntity::OnCreate()
{
    const SceneObject& object = *sceneObject();
    // The renderer and the box may sit on a child, while the capsule and the animator are taken
    // from the object itself. Where both colliders exist, the view test prefers the capsule.
    spriteRenderer = object.GetComponentInChildren<SpriteRenderer>();
    boxCollider2d = object.GetComponentInChildren<BoxCollider2D>();
    capsuleCollider2d = object.GetComponent<CapsuleCollider2D>();
    mainAnimator = object.GetComponent<AnimationController>();
}

void TEntity::FixedUpdate()
{
    const TinyGameManager* manager = TinyGameManager::instance;
    if (!manager)
        return;
    // Done ahead of the test for a running game, as a pause must reach the animators too.
    CheckAniamtor();

    // While isOutOfSight is set, the entity counts as not yet arrived, and no event is raised. One
    // placed beyond the right border stays silent until it is wholly in view, which clears the
    // flag; from the next step on, leaving the view is reported. ExceptOutOfSightType matters only
    // for leaving, while arriving asks for all four sides.
    OutOfSightType side = OutOfSightType::None;
    if (isOutOfSight)
        isOutOfSight = OutOfSight();
    else if (m_outOfSightTrigger && OutOfSight(ExceptOutOfSightType, side))
        OnOutOfSight(side);

    if (!manager->isRunning())
        return;
    OnFixedUpdateBegin();
    // A listener of the event before may have ended the entity, so that is tested before its
    // transform is read. The distance is along x alone, unlike distanceFromPlayer, and is worked
    // out only if someone listens.
    if (onUpdateDistanceFromPlayer && !destroyed())
        onUpdateDistanceFromPlayer.Raise(std::abs(manager->GetPlayerPos().x - transform()->position().x));
}

void TEntity::OnFixedUpdateBegin()
{
    // The flag falls before the event is raised, so a listener that gets here again does not set
    // it off twice.
    if (std::exchange(m_onFixedUpdateBeginTrigger, false))
        onFixedUpdateBegin.Raise();
}

Transform* TEntity::ModelRoot()
{
    // Looked up at the first request, and again at each later one until it is found. The pose is
    // noted at that moment only, so it stays the original one when the model is moved afterwards.
    if (!m_ModelRoot && (m_ModelRoot = transform()->Find(TEntityDefine::MODEL_ROOT_NAME)))
    {
        modelRoot_localPosition = m_ModelRoot->localPosition();
        modelRoot_localEulerAngles = m_ModelRoot->localEulerAngles();
        modelRoot_localScale = m_ModelRoot->localScale();
    }
    return m_ModelRoot;
}

float TEntity::distanceFromPlayer() const
{
    TinyGameManager* manager = TinyGameManager::instance;
    const TPlayerEntity* player = manager ? manager->player() : nullptr;
    // -1 stands for no player, so a caller that compares with a range must rule it out first. The
    // distance is measured in all three dimensions.
    return player ? glm::distance(transform()->position(), player->transform()->position()) : -1;
}

TBlockRoot* TEntity::blockRoot() const
{
    return block ? block->blockRoot.get() : nullptr;
}

void TEntity::ResetCheckOutOfSight()
{
    // Setting both starts the cycle anew: the entity must first come into view, then may report
    // once more that it left. An entity that is reused needs this call, since OnOutOfSight leaves
    // the trigger off.
    isOutOfSight = m_outOfSightTrigger = true;
}

bool TEntity::OutOfSight()
{
    return GetCurrentOutOfSightType() != OutOfSightType::None;
}

bool TEntity::OutOfSight(OutOfSightType& type)
{
    return OutOfSight(OutOfSightType::None, type);
}

bool TEntity::OutOfSight(OutOfSightType except, OutOfSightType& type)
{
    // The side is written whatever the result. With Left excepted, an entity beyond the left
    // border gives false and Left, one beyond the bottom gives true and Bottom. None as the
    // exception excludes no side.
    type = GetCurrentOutOfSightType();
    return type != OutOfSightType::None && (except == OutOfSightType::None || type != except);
}

OutOfSightType TEntity::GetCurrentOutOfSightType()
{
    // Without a collider there are no edges to test, and the entity counts as in view for good.
    if (!capsuleCollider2d && !boxCollider2d)
        return OutOfSightType::None;
    // Size and offset are used as the collider holds them, without the scale or rotation of the
    // entity.
    const Vector2 half = (capsuleCollider2d ? capsuleCollider2d->size() : boxCollider2d->size()) / 2.0f;
    const Vector2 offset = capsuleCollider2d ? capsuleCollider2d->offset() : boxCollider2d->offset();
    const Vector3 center = transform()->position() + Vector3(offset, 0);
    // Each outer edge is tested against the border on its own side, so crossing it slightly is
    // enough. With a left edge at -0.05 in the view, an offset of 0 gives Left, while 0.1 still
    // lets it pass. The first side that fails wins: across the left and the bottom border the
    // answer is Left. Without a camera it is Left too, as nothing is in sight then.
    if (!TBlockUtility::InSightLeft(center - Vector3(half.x, 0, 0), OutOfSightOffset))
        return OutOfSightType::Left;
    if (!TBlockUtility::InSightRight(center + Vector3(half.x, 0, 0), OutOfSightOffset))
        return OutOfSightType::Right;
    if (!TBlockUtility::InSightBottom(center - Vector3(0, half.y, 0), OutOfSightOffset))
        return OutOfSightType::Bottom;
    if (!TBlockUtility::InSightTop(center + Vector3(0, half.y, 0), OutOfSightOffset))
        return OutOfSightType::Top;
    return OutOfSightType::None;
}

void TEntity::OnOutOfSight(OutOfSightType outOfSightType)
{
    // Raised once, until ResetCheckOutOfSight arms it again. The flag falls first, so a listener
    // may arm it from within the event and the new setting stays.
    if (std::exchange(m_outOfSightTrigger, false))
        onOutOfSight.Raise(static_cast<std::int32_t>(outOfSightType));
}

void TEntity::DispatchEntityEvent(std::int32_t eventType, const LuaTable& table)
{
    TinyGameManager* manager = TinyGameManager::instance;
    // The event goes to the listeners of the player, whichever entity it was called on. Without a
    // player it is dropped.
    if (TPlayerEntity* player = manager ? manager->player() : nullptr)
        player->onEntityEvent.Raise(eventType, table);
}

RaycastHit2D TEntity::GetCurrentFloorHit() const
{
    const Vector3 at = transform()->position();
    // The ray starts above the entity and reaches a tenth of the distance below it: with a
    // distance of 2, from 2 above to 0.2 below. Starting higher finds a floor the entity has sunk
    // into a little, and the short rest below keeps a floor further down from counting.
    return Physics2D::Raycast({at.x, at.y + RaycastHit2DDistance}, {0, -1}, RaycastHit2DDistance * 1.1f,
                              TBlockUtility::FloorLayer());
}

template <class F>
void TEntity::ForEachAnimator(F&& act)
{
    // The main animator comes first, then the others in the order they were added. Empty slots are
    // passed over, so all the calls below work with no animator at all.
    if (mainAnimator)
        act(*mainAnimator);
    for (std::size_t i = 0; i < subAnimators.size(); ++i)
        if (subAnimators[i])
            act(*subAnimators[i]);
}

void TEntity::Animator_SetEnabled(bool enabled)
{
    ForEachAnimator([&](AnimationController& animator) { animator.setEnabled(enabled); });
}

void TEntity::Animator_Play(int stateId, int layerIndex, float normalizedTime)
{
    ForEachAnimator([&](AnimationController& animator)
                    { animator.Play(stateId, layerIndex, normalizedTime); });
}

void TEntity::Animator_Play(const std::string& stateName, int layerIndex, float normalizedTime)
{
    ForEachAnimator([&](AnimationController& animator)
                    { animator.Play(stateName, layerIndex, normalizedTime); });
}

void TEntity::Animator_SetTrigger(int nameHash)
{
    // A trigger goes through the same call as the numbers, as the value 1.
    ForEachAnimator([&](AnimationController& animator) { animator.Set(nameHash, 1); });
}

void TEntity::Animator_SetInt(int nameHash, std::int32_t intValue)
{
    ForEachAnimator([&](AnimationController& animator) { animator.Set(nameHash, intValue); });
}

void TEntity::Animator_SetFloat(int nameHash, float floatValue)
{
    ForEachAnimator([&](AnimationController& animator) { animator.Set(nameHash, floatValue); });
}

void TEntity::Animator_SetSpeed(float value)
{
    ForEachAnimator([&](AnimationController& animator) { animator.speed = value; });
}

void TEntity::Animator_AddSubAnimator(AnimationController* animator)
{
    // Compared by address, so adding one twice does not make it act twice. The newcomer takes over
    // neither the speed nor the parameters set before; whoever adds it must set those again.
    // Whether it is enabled is settled by the next CheckAniamtor.
    if (animator &&
        std::ranges::find(subAnimators, animator, &Ref<AnimationController>::get) == subAnimators.end())
        subAnimators.emplace_back(animator);
}

void TEntity::CheckAniamtor()
{
    const TinyGameManager* manager = TinyGameManager::instance;
    // As FixedUpdate calls this in each step, a value set through Animator_SetEnabled lasts only
    // until the next one. Animators that are to stay off need another way.
    Animator_SetEnabled(!manager || !manager->isPause());
}

float TEntity::IdleStart() const
{
    // A share of the clip's length, where 0 is its beginning. Random starts keep entities with the
    // same idle clip from moving in step.
    return randomIdleAnimaNormalizedTime ? Random::Range(0.0f, 1.0f) : 0;
}

void TEntity::InitPlatformEffector2D()
{
    // One that was set or already sits on the object is used before a new one is added, so
    // repeated calls do not pile up effectors.
    if (!platformEffector2D)
        platformEffector2D = GetComponent<PlatformEffector2D>();
    if (!platformEffector2D)
        platformEffector2D = AddComponent<PlatformEffector2D>();
    // The effector heeds the mask from ChangeColliderMask only with this switched on, and it acts
    // only on colliders marked for it. Only the capsule is marked here, so an entity with just a
    // box needs that set elsewhere.
    platformEffector2D->useColliderMask = true;
    if (capsuleCollider2d)
        capsuleCollider2d->usedByEffector = true;
}

void TEntity::ChangeColliderMask(const std::vector<std::string>& layers)
{
    // InitPlatformEffector2D must have run, or an effector been set, for the call to have an
    // effect.
    if (!platformEffector2D)
        return;
    // The mask is built from nothing and replaces the old one, so the list must name each layer
    // that is to collide. Unknown names are skipped, and an empty list leaves no layer at all.
    int mask = 0;
    for (const std::string& name : layers)
        if (const int layer = Layers::Find(name); layer >= 0)
            mask |= Layers::Bit(layer);
    platformEffector2D->colliderMask = mask;
}

#include "client/minigame/TTriggerEntity.h"

#include "client/minigame/TinyGameUtility.h"
#include "client/minigame/TPlayerEntity.h"
#include "engine/io/Text.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

using namespace TinyGame;

REGISTER_ENUM(TriggerMovePattern)
{
    c.Value("None", TriggerMovePattern::None);
    c.Value("FollowPlayer", TriggerMovePattern::FollowPlayer);
    c.Value("AccrodingToVelocity", TriggerMovePattern::AccrodingToVelocity);
}

REGISTER(TTriggerEntity, TEntity)
{
    using T = TTriggerEntity;
    c.Field<&T::attractable>("attractable");
    c.Field<&T::triggerMovePattern>("triggerMovePattern");
    c.Field<&T::velocity>("velocity");
    c.Field<&T::relativeDistanceFromPlayer>("relativeDistanceFromPlayer");
    c.Field<&T::followPlayerDampingX>("followPlayerDampingX");
    c.Field<&T::followPlayerDampingY>("followPlayerDampingY");
    c.Field<&T::attracting>("attracting");
    c.Field<&T::attractBonusSmoothness>("attractBonusSmoothness");
    c.Field<&T::ready>("ready", Marks::ReadWrite);
    c.Field<&T::triggered>("triggered", Marks::ReadWrite);
    c.Field<&T::triggeredAnime>("triggeredAnime", Marks::ReadWrite);
    c.Unused({"ready", "triggered", "triggeredAnime"});
    c.Callback<&T::onTrigger>("onTrigger");
    c.Operation<&T::TryTrigger>("TryTrigger");
    c.Operation<&T::DOAttract>("DOAttract", {2.0});
    c.Operation<&T::Move_SetMovePattern>("Move_SetMovePattern");
    c.Operation<&T::Move_SetVelocity>("Move_SetVelocity");
    c.Operation<&T::Move_SetVelocityX>("Move_SetVelocityX");
    c.Operation<&T::Move_SetVelocityY>("Move_SetVelocityY");
    c.Operation<&T::GetCurrentPosition>("GetCurrentPosition");
    c.Operation<&T::CanMove>("CanMove");
    c.Operation<&T::CheckParent>("CheckParent");
}

REGISTER(TBonusEntity, TTriggerEntity)
{
    c.Static<&TBonusEntity::onBonus>("onBonus");
    c.Field<&TBonusEntity::key>("key");
    c.Field<&TBonusEntity::value>("value");
}

REGISTER(TDashTrigger, TTriggerEntity)
{
    c.Field<&TDashTrigger::duration>("duration");
    c.Field<&TDashTrigger::force>("force");
    c.Field<&TDashTrigger::damp>("damp");
}

REGISTER(TTrapEntity, TTriggerEntity)
{
    c.Field<&TTrapEntity::triggerDistance>("triggerDistance");
    c.Field<&TTrapEntity::key>("key");
    c.Field<&TTrapEntity::value>("value");
}

REGISTER(TAttackableEntity, TTriggerEntity)
{
    c.Field<&TAttackableEntity::key>("key");
    c.Field<&TAttackableEntity::value>("value");
}

void TTriggerEntity::OnCreate()
{
    TEntity::OnCreate();
    if (boxCollider2d)
        boxCollider2d->setTrigger(true);
}

bool TTriggerEntity::TryTrigger()
{
    return ready && !std::exchange(triggered, true);
}

void TTriggerEntity::DOAttract(float smoothness)
{
    const TinyGameManager* manager = TinyGameManager::instance;
    if (!manager || attracting)
        return;
    attracting = true;
    attractBonusSmoothness = smoothness;
    transform()->SetParent(manager->transform()); // it moves with its block no longer
}

bool TTriggerEntity::CheckParent()
{
    const TinyGameManager* manager = TinyGameManager::instance;
    if (!manager)
        return false;
    if (manager->entityRoot && transform()->parent() != manager->entityRoot)
        transform()->SetParent(manager->entityRoot);
    return true;
}

void TTriggerEntity::FlyToPlayer(float step)
{
    constexpr float c_behind = 12; ///< it must not be left behind
    const Vector3 from = transform()->position(), to = TinyGameManager::instance->GetPlayerPos();
    const float share = std::clamp(step * (from.x > to.x ? attractBonusSmoothness : c_behind), 0.0f, 1.0f);
    transform()->setPosition(from + (to - from) * share);
}

void TTriggerEntity::FixedUpdate()
{
    const Ref<TTriggerEntity> guard(this);
    TEntity::FixedUpdate();
    if (!guard || !IsVaild())
        return;
    const auto step = static_cast<float>(Clock::fixedStep());
    if (attracting)
        return FlyToPlayer(step);
    if (triggerMovePattern == TriggerMovePattern::None)
        return;
    CheckParent();
    Vector3 at = transform()->position();
    if (triggerMovePattern == TriggerMovePattern::AccrodingToVelocity)
    {
        if (OutOfSight())
            ::Destroy(sceneObject());
        at += Vector3(simulatedX ? velocity.x : 0, simulatedY ? velocity.y : 0, 0) * step;
    }
    else
    {
        const Vector3 player = TinyGameManager::instance->GetPlayerPos();
        if (simulatedX)
            at.x += (player.x + relativeDistanceFromPlayer.x - at.x) *
                    std::clamp(followPlayerDampingX, 0.0f, 1.0f);
        if (simulatedY)
            at.y += (player.y + relativeDistanceFromPlayer.y - at.y) *
                    std::clamp(followPlayerDampingY, 0.0f, 1.0f);
    }
    transform()->setPosition(at);
}

bool TTriggerEntity::IsPlayer(const Collider2D* collider)
{
    return IsColliderVaild(collider) && collider->tag() == "Player";
}

bool TTriggerEntity::IsRunning()
{
    const TinyGameManager* manager = TinyGameManager::instance;
    return manager && manager->isRunning();
}

void TTriggerEntity::Report(TPlayerActionType type, const std::string& text, float value)
{
    DispatchEntityEvent(
        static_cast<std::int32_t>(type),
        EntityEventParams{.floatValue = value, .stringValue = text, .entity = this}.ToLuaTable());
}

// Bonuses

void TBonusEntity::OnCreate()
{
    TTriggerEntity::OnCreate();
    if (!onTriggerEnter2D)
        onTriggerEnter2D = {this, &TBonusEntity::Collect};
}

void TBonusEntity::Collect(Collider2D* other)
{
    if (!IsPlayer(other))
        return;
    const Ref<TBonusEntity> guard(this);
    onBonus.Raise(name());
    if (guard)
        Report(TPlayerActionType::GetBonus, key, value);
    if (guard)
        ::Destroy(sceneObject());
}

// Dash triggers

void TDashTrigger::OnCreate()
{
    TTriggerEntity::OnCreate();
    if (!onTriggerEnter2D)
        onTriggerEnter2D = {this, &TDashTrigger::Push};
}

void TDashTrigger::Push(Collider2D* other)
{
    auto* player = IsColliderVaild(other) ? other->GetComponent<TPlayerEntity>() : nullptr;
    if (!player || !IsRunning())
        return;
    player->DashAlong(Vector2(transform()->right()) * force, duration, damp);
    ExtraActionExtension::ExtraActionMapAdd(player, TPlayerActionType::CreateGhost, duration);
    Report(TPlayerActionType::GetHurt, name());
}

// Traps

void TTrapEntity::OnCreate()
{
    TTriggerEntity::OnCreate();
    if (!onUpdateDistanceFromPlayer)
        onUpdateDistanceFromPlayer = {this, &TTrapEntity::OnUpdateDistanceFromBlockRootOrigin};
}

void TTrapEntity::Start()
{
    if (!onFixedUpdateBegin)
        onFixedUpdateBegin = {this, &TTrapEntity::Idle};
    if (!onTriggerEnter2D)
        onTriggerEnter2D = {this, &TTrapEntity::Hit};
}

void TTrapEntity::Idle()
{
    Animator_Play("Idle_hold_0", -1, IdleStart());
}

void TTrapEntity::OnUpdateDistanceFromBlockRootOrigin(float distance)
{
    if (ready && distance <= triggerDistance && !std::exchange(triggeredAnime, true))
        Animator_Play("Idle_hold_1");
}

void TTrapEntity::Hit(Collider2D* other)
{
    TinyGameUtility::Log("受伤: " + ToText(value));
    TinyGameManager* manager = TinyGameManager::instance;
    const TPlayerEntity* player = manager ? manager->player() : nullptr;
    if (IsPlayer(other) && player && player->onEntityEvent && TryTrigger())
        Report(TPlayerActionType::GetHurt, NameOr(key), value);
}

// Attackable entities

void TAttackableEntity::OnCreate()
{
    TTriggerEntity::OnCreate();
    if (mainAnimator)
        Animator_Play(TEntityDefine::ANIME_HASH_IDLE_HOLD_0, -1, IdleStart());
    if (!onTriggerEnter2D)
        onTriggerEnter2D = {this, &TAttackableEntity::Strike};
}

void TAttackableEntity::Strike(Collider2D* other)
{
    auto* player = IsColliderVaild(other) ? other->GetComponent<TPlayerEntity>() : nullptr;
    if (!player || !IsRunning() || !TryTrigger())
        return;
    Animator_Play(TEntityDefine::ANIME_HASH_IDLE_HOLD_1);
    player->Animator_SetTrigger(TEntityDefine::ANIME_HASH_ATTACK_TRIGGER);
    Log::Info(Format("[TinyGame][TAttackableEntity.onTriggerEnter2D] key:{0} value:{1}", NameOr(key), value));
    Report(TPlayerActionType::GetHostage, NameOr(key), value);
}

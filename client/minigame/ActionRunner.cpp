/*
 * Carries out lists of action records on behalf of a block or an entity. `RunAll` passes the
 * records one by one to `Run`, which deals with rows, script events, the camera and the game
 * state, and leaves player actions to `RunPlayerAction`. That method sends messages or changes the
 * player and camera itself, or lets an entity try `RunOwnAction`; what remains becomes a timed
 * action of the player. `m_block` or `m_entity` is the source, and the helpers count on one of
 * them being there.
 */
#include "client/minigame/ActionRunner.h"

#include "client/minigame/TBlockRoot.h"
#include "client/minigame/TBlockUtility.h"
#include "client/minigame/TinyGameUtility.h"
#include "client/minigame/TPlayerEntity.h"
#include "client/minigame/TTriggerEntity.h"
#include "engine/io/Text.h"
#include "engine/objects/Clock.h"

using namespace TinyGame;

// The flag changes three things: player actions all go to `AddAction`, script events carry no
// entity, and the camera and game state records do nothing.
void ActionRunner::RunForPlayer(const TActionEvents& records, TEntity& entity)
{
    ActionRunner runner(nullptr, &entity);
    runner.m_isForPlayer = true;
    runner.RunAll(records);
}

// The copied list holds references, so a record stays alive while it runs even if its action
// empties the original list. The source is tested again before each record, and the rest are
// skipped once it is gone.
void ActionRunner::RunAll(const TActionEvents& records)
{
    // An action may change the list, or end the block or entity.
    for (const Ref<TActionEvent>& record : TActionEvents(records))
        if (record && (m_block || m_entity))
            Run(*record);
}

// `m_entity` is used without a test when there is no block; the test in `RunAll` makes that
// possible.
TBlockRoot* ActionRunner::root() const
{
    return m_block ? m_block->blockRoot.get() : m_entity->blockRoot();
}

Transform* ActionRunner::transform() const
{
    return m_block ? m_block->transform() : m_entity->transform();
}

void ActionRunner::Run(TActionEvent& record)
{
    TinyGameManager* manager = TinyGameManager::instance;
    switch (record.blockRootEventType)
    {
    case BlockEventType::ChangeBlockWrapMode:
        if (TBlockRoot* row = root())
            row->blockWrapMode = record.blockWrapMode;
        break;
    case BlockEventType::ChangeBlockGenerateMode:
        if (TBlockRoot* row = root())
            row->blockGenerateMode = record.blockGenerateMode;
        break;
    case BlockEventType::SendLuaEvent:
        TBlockUtility::SendLuaEvent(record.luaEventType, record.luaEventParam,
                                    m_isForPlayer ? nullptr : m_entity.get());
        break;
    case BlockEventType::AddPlayerAction:
        // `RunPlayerAction` and `Dash` use the manager and the player without testing them, so
        // this condition must stay in front of them.
        if (manager && manager->player())
            RunPlayerAction(record);
        break;
    case BlockEventType::Camera:
        if (manager && !m_isForPlayer)
            manager->setCameraFollow(record.cameraFollow);
        break;
    case BlockEventType::ChangeGameState:
        if (manager && !m_isForPlayer)
            manager->SetState(GameState(record.intValue));
        break;
    }
}

// Adds the source to the values that the caller filled in. `params` is a copy, so the caller's own
// stays unchanged.
void ActionRunner::SendEntityEvent(TPlayerActionType type, EntityEventParams params)
{
    params.block = m_block;
    params.entity = m_entity;
    TEntity::DispatchEntityEvent(static_cast<std::int32_t>(type), params.ToLuaTable());
}

void ActionRunner::RunPlayerAction(TActionEvent& record)
{
    using Type = TPlayerActionType;
    TinyGameManager& manager = *TinyGameManager::instance;
    TPlayerEntity& player = *manager.player();
    // This comes before the switch, so that even kinds handled below, such as `GetHurt`, are left
    // to the player's timed actions.
    if (m_isForPlayer)
        return player.AddAction(record);
    const std::string& name = transform()->name();
    switch (record.playerActionType)
    {
    case Type::GetHurt:
        TinyGameUtility::Log("受伤: " + ToText(record.floatValue));
        // Blocks and entities send different values. With `intValue` 3 and `floatValue` 1.5, a
        // hurt from an entity sends both, but one from a block sends 0 and 1.5. For a bonus or
        // hostage it is the other number that a block leaves out: 3 and 0.
        SendEntityEvent(Type::GetHurt, {.intValue = m_entity ? record.intValue : 0,
                                        .floatValue = record.floatValue,
                                        .stringValue = name});
        break;
    case Type::GetBonus:
    case Type::GetHostage:
        SendEntityEvent(record.playerActionType, {.intValue = record.intValue,
                                                  .floatValue = m_entity ? record.floatValue : 0,
                                                  .stringValue = name});
        break;
    case Type::PlayerEffect:
        // The duration travels as `floatValue`. A block sends its object's name where an entity
        // sends the record's text.
        SendEntityEvent(Type::PlayerEffect,
                        {.floatValue = record.duration, .stringValue = m_entity ? record.stringValue : name});
        break;
    case Type::PlayerControllable:
        TinyGameManager::playerControllable = record.boolValue;
        break;
    case Type::PlayerSimulation:
        player.simulatedX = record.boolValue;
        break;
    case Type::CameraFollow:
        // 0 makes the camera follow the block or entity, 1 the manager's `cameraSpot`. Other
        // numbers leave the camera as it is.
        if (record.intValue == 0 || record.intValue == 1)
            VirtualCameraSwitcher::SetFollow(record.intValue ? manager.cameraSpot.get() : transform());
        break;
    case Type::CameraSwitchInt:
        manager.SwitchCamera(record.intValue);
        break;
    case Type::CameraSwitchString:
        manager.SwitchCamera(record.stringValue);
        break;
    case Type::Invoke:
        if (record.onInvoke && record.onInvoke->contentListenerCount() > 0)
            record.onInvoke->Invoke();
        break;
    default:
        // A block's record goes straight to the player; an entity's goes there only if
        // `RunOwnAction` answers false.
        if (!m_entity || !RunOwnAction(record))
            player.AddAction(record);
    }
}

bool ActionRunner::RunOwnAction(TActionEvent& record)
{
    using Type = TPlayerActionType;
    switch (record.playerActionType)
    {
    case Type::PlayAnimeInt:
        m_entity->Animator_Play(record.intValue, -1, m_entity->IdleStart());
        return true;
    case Type::PlayAnimeString:
        m_entity->Animator_Play(record.stringValue, -1, m_entity->IdleStart());
        return true;
    case Type::SetAnimatorTrigger:
        m_entity->Animator_SetTrigger(record.stringValue);
        return true;
    case Type::SetAnimatorInteger:
        m_entity->Animator_SetInt(record.stringValue, record.intValue);
        return true;
    case Type::Dash:
        Dash(record);
        return true;
    case Type::SetTriggerMovePattern:
        // An entity of another type is left alone, but the answer is still true, which keeps the
        // record from going to the player.
        if (auto* trigger = dynamic_cast<TTriggerEntity*>(m_entity.get()))
            trigger->triggerMovePattern = TriggerMovePattern(record.intValue);
        return true;
    // Without a positive `floatValue` the delay is twice the current frame's time, for example
    // 0.04 seconds at a frame time of 0.02.
    case Type::Destroy:
        ::Destroy(m_entity->sceneObject(),
                  record.floatValue > 0 ? record.floatValue : 2 * static_cast<float>(Clock::deltaTime()));
        return true;
    default:
        return false;
    }
}

void ActionRunner::Dash(const TActionEvent& record)
{
    TPlayerEntity& player = *TinyGameManager::instance->player();
    player.ClearTweenerPosY();
    // The dash follows the entity's own right axis, not the player's: with the axis at (0, 1) and
    // a factor of 8 the force is (0, 8). A rotated trigger thus dashes the player in its
    // direction.
    player.DashAlong(Vector2(m_entity->transform()->right()) * record.forceFactor, record.duration,
                     record.damp);
    // Called after `DashAlong`, so that the new dash is already there when the velocity is worked
    // out for one fixed step.
    player.UpdateVelocity(static_cast<float>(Clock::fixedStep()));
}

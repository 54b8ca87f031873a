#pragma once

#include "client/minigame/TActionEvent.h"
#include "client/minigame/TBlock.h"

namespace TinyGame
{

/// Runs a list of action records for a block or for a trigger. They differ in a few kinds.
class ActionRunner
{
public:
    static void Run(const TActionEvents& records, TBlock& block)
    {
        ActionRunner(&block, nullptr).RunAll(records);
    }
    static void Run(const TActionEvents& records, TEntity& entity)
    {
        ActionRunner(nullptr, &entity).RunAll(records);
    }
    /// Adds each player action to the player's timed actions, for triggers that do nothing themselves.
    static void RunForPlayer(const TActionEvents& records, TEntity& entity);

private:
    ActionRunner(TBlock* block, TEntity* entity) : m_block(block), m_entity(entity) {}

    void RunAll(const TActionEvents& records);
    void Run(TActionEvent& record);
    void RunPlayerAction(TActionEvent& record);
    /// Runs actions that apply to the trigger itself. False for others, which go to the player.
    bool RunOwnAction(TActionEvent& record);
    void Dash(const TActionEvent& record);
    void SendEntityEvent(TPlayerActionType type, EntityEventParams params);

    TBlockRoot* root() const;
    Transform* transform() const;

    Ref<TBlock> m_block;
    Ref<TEntity> m_entity;
    bool m_isForPlayer = false;
};

} // namespace TinyGame

#pragma once

#include "client/minigame/TActionEvent.h"
#include "client/minigame/TBlock.h"
#include "engine/animation/TimelinePlayer.h"

namespace TinyGame
{

/// A platform that runs its records once.
class TEventBlock : public TPlatformBlock
{
    REGISTERED(TEventBlock)

public:
    TinyGame::TriggerType TriggerType = TinyGame::TriggerType::OnInit;
    TActionEvents blockRootEvents;
    bool ready = true;
    bool triggered = false;

    /// False when it is not ready, or has run already.
    bool OnTrigger();

protected:
    void OnCreate() override;

private:
    void Run() { OnTrigger(); }
};

/// Carries a timeline that moves on with the game's own steps, and stands still while the game does.
class TStoryBlock : public TBlock
{
    REGISTERED(TStoryBlock)

public:
    Ref<TimelinePlayer> playableDirector;
    TriggerType storyTriggerType = TriggerType::OnInit;

    /// False while its story plays, which may hold the player.
    bool CanDestroy() override;
    void Move(Vector3 displacement) override;
    void OnFixedUpdate() override;
    void OnPlayableDirectorStep(TimelinePlayer* director);

protected:
    void OnCreate() override;

    Action<> onPlayableDirectorStepTrigger; ///< the timeline has stopped

private:
    void PlayStory();
    void MayGo() { m_canDestroy = true; }
};

} // namespace TinyGame

/*
 * Two kinds of block that begin something of their own, either on init or when passed. Each
 * OnCreate picks onInit or onPassHeap by its trigger type and fills it only if nothing is set
 * there yet. The event block then hands its records to ActionRunner; the story block plays its
 * timeline, which its own fixed step moves on and whose stop sets m_canDestroy again.
 */
#include "client/minigame/TEventBlock.h"

#include "client/minigame/ActionRunner.h"
#include "client/minigame/TBlockRoot.h"
#include "client/minigame/TinyGameUtility.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace TinyGame;

REGISTER(TEventBlock, TPlatformBlock)
{
    c.Field<&TEventBlock::TriggerType>("TriggerType");
    c.Field<&TEventBlock::blockRootEvents>("blockRootEvents");
    c.Field<&TEventBlock::ready>("ready", Marks::ReadWrite);
    c.Field<&TEventBlock::triggered>("triggered", Marks::ReadWrite);
    c.Unused({"ready", "triggered"}); // each copy starts with the defaults
    c.Operation<&TEventBlock::OnTrigger>("OnTrigger");
}

REGISTER(TStoryBlock, TBlock)
{
    c.Field<&TStoryBlock::playableDirector>("playableDirector");
    c.Field<&TStoryBlock::storyTriggerType>("storyTriggerType");
    c.Operation<&TStoryBlock::OnPlayableDirectorStep>("OnPlayableDirectorStep");
}

void TEventBlock::OnCreate()
{
    TPlatformBlock::OnCreate();
    // Every trigger type other than OnInit falls to onPassHeap.
    Action<>& begins = TriggerType == TinyGame::TriggerType::OnInit ? onInit : onPassHeap;
    if (!begins)
        begins = {this, &TEventBlock::Run};
}

bool TEventBlock::OnTrigger()
{
    // The order matters: a call while not ready leaves triggered alone, so the one run is still to
    // come. The flag is set before the records run, so a record that leads back here gets false.
    if (!ready || std::exchange(triggered, true))
        return false;
    ActionRunner::Run(blockRootEvents, *this);
    return true;
}

void TStoryBlock::OnCreate()
{
    playableDirector = sceneObject()->GetComponentInChildren<TimelinePlayer>();
    if (playableDirector)
    {
        playableDirector->clock = TimelineClock::Manual;
        playableDirector->playOnActivation = false; // the block says when
        // Cleared only where there is a timeline, since its stop is what sets the flag again
        // through MayGo.
        m_canDestroy = false;
        // Removing first keeps the handler from being subscribed twice.
        playableDirector->onStopped.Remove(this, &TStoryBlock::OnPlayableDirectorStep);
        playableDirector->onStopped.Add(this, &TStoryBlock::OnPlayableDirectorStep);
        onPlayableDirectorStepTrigger = {this, &TStoryBlock::MayGo};
    }
    TBlock::OnCreate();
    if (!onEnterSight)
        onEnterSight = [] { TinyGameUtility::Log("StoryBlock onEnterSight"); };
    Action<>& begins = storyTriggerType == TriggerType::OnInit ? onInit : onPassHeap;
    if (!begins)
        begins = {this, &TStoryBlock::PlayStory};
}

void TStoryBlock::PlayStory()
{
    if (playableDirector)
        playableDirector->Play();
}

void TStoryBlock::OnPlayableDirectorStep(TimelinePlayer*)
{
    onPlayableDirectorStepTrigger.Raise();
}

bool TStoryBlock::CanDestroy()
{
    // A timeline that has reached its end no longer counts, even if its state is still Playing: at
    // time 5 of 5 the block may go once it is out of sight.
    const bool isPlaying = playableDirector && playableDirector->state() == TimelineState::Playing &&
                           playableDirector->time() < playableDirector->duration();
    return RealOutOfSight() && !isPlaying;
}

void TStoryBlock::Move(Vector3 displacement)
{
    if (const TinyGameManager* manager = TinyGameManager::instance)
        MoveBy(displacement, manager->blockSpeedScale);
}

void TStoryBlock::OnFixedUpdate()
{
    TBlock::OnFixedUpdate();
    if (playableDirector && playableDirector->state() == TimelineState::Playing)
        playableDirector->Advance(Clock::fixedStep());
}

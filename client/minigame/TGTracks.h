#pragma once

#include "client/minigame/TinyGameManager.h"
#include "engine/animation/Playable.h"

// Tracks with which the timelines of story blocks drive the mini-game.

namespace TinyGame
{
enum class TGManagerTrackChangeType : std::int32_t
{
    GameState = 0,
    SwitchCamera = 1,
    CheckPlayerOutOfSight = 2
};
}

/// Sets a state, a camera or a rule of the game when the clip begins.
class TGManagerClip : public ClipAsset
{
    REGISTERED(TGManagerClip)

public:
    TinyGame::TGManagerTrackChangeType changeType = TinyGame::TGManagerTrackChangeType::GameState;
    TinyGame::GameState state = TinyGame::GameState::Initialize;
    std::string camereString;
    bool checkPlayerOutOfSight = false;

    Ref<Playable> CreatePlayable(Graph& graph, SceneObject* owner) override;
};

class TGManagerTrack : public Track
{
    REGISTERED(TGManagerTrack)
};

/// Sets how fast the player runs and moves its limbs; clips that overlap are blended, between clips it stands. After the
/// story it runs as before, unless a clip lasts to the very end: that one's pace stays.
class TGPlayerActionClip : public ClipAsset
{
    REGISTERED(TGPlayerActionClip)

public:
    float runningFactor = 1;
    float animatorSpeedFactor = 1;

    int capabilities() const override { return ClipCapabilities::Blending; }
    Ref<Playable> CreatePlayable(Graph& graph, SceneObject* owner) override;
};

class TGPlayerActionTrack : public Track
{
    REGISTERED(TGPlayerActionTrack)

public:
    Ref<Playable> CreateMixer(Graph& graph, SceneObject* owner, int inputCount) override;
};

/// Moves what the timeline shows so that one of its places stays on the player.
class TGPlayerAnchoredClip : public ClipAsset
{
    REGISTERED(TGPlayerAnchoredClip)

public:
    ExposedReference timelineRoot;
    ExposedReference anchored;

    Ref<Playable> CreatePlayable(Graph& graph, SceneObject* owner) override;
};

class TGPlayerAnchoredTrack : public Track
{
    REGISTERED(TGPlayerAnchoredTrack)
};

/// Carries the player below another object while the clip lasts.
class TGPlayerBindingClip : public ClipAsset
{
    REGISTERED(TGPlayerBindingClip)

public:
    ExposedReference parent;

    Ref<Playable> CreatePlayable(Graph& graph, SceneObject* owner) override;
};

class TGPlayerBindingTrack : public Track
{
    REGISTERED(TGPlayerBindingTrack)
};

/// Writes its blended value to the log, to try out a timeline.
class TestControlClip : public ClipAsset
{
    REGISTERED(TestControlClip)

public:
    float value = 0;

    int capabilities() const override { return ClipCapabilities::Blending; }
    Ref<Playable> CreatePlayable(Graph& graph, SceneObject* owner) override;
};

class TestControlTrack : public Track
{
    REGISTERED(TestControlTrack)

public:
    Ref<Playable> CreateMixer(Graph& graph, SceneObject* owner, int inputCount) override;
};

ENUMERATION(TinyGame::TGManagerTrackChangeType)

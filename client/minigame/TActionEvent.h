#pragma once

#include "engine/objects/Event.h"
#include "engine/objects/Math.h"
#include "engine/objects/Object.h"

namespace TinyGame
{

/// Behaviour of a row at the end of its default sequence.
enum class BlockWrapMode : std::int32_t
{
    Hold = 0,
    Loop = 1,
    LoopOne = 2
};

/// Source of a row's next block.
enum class BlockGenerateMode : std::int32_t
{
    SinglePrefab = 0,
    MultipsPrefabs = 1,
    DefaultPrefabs = 2
};

/// When an event block or a story block fires.
enum class TriggerType : std::int32_t
{
    OnInit = 0,
    OnPassHeap = 1
};

enum class BlockEventType : std::int32_t
{
    ChangeBlockWrapMode = 0,
    ChangeBlockGenerateMode = 1,
    SendLuaEvent = 2,
    AddPlayerAction = 3,
    Camera = 4,
    ChangeGameState = 5
};

/// Kind of a player action. Entity events have the same numbers.
enum class TPlayerActionType : std::int32_t
{
    AddForce = 0,
    CreateGhost = 1,
    AttractBonus = 2,
    Shield = 3,
    Invincible = 4,
    GetHurt = 5,
    MoveFactor = 6,
    PlayAnimeInt = 7,
    PlayAnimeString = 8,
    PlayerControllable = 9,
    GetBonus = 10,
    GetHostage = 11,
    PlayerSimulation = 12,
    CameraFollow = 13,
    CameraSwitchInt = 14,
    CameraSwitchString = 15,
    SetAnimatorTrigger = 16,
    SetAnimatorInteger = 17,
    PlayerEffect = 18,
    SelfPlayerEffect = 19,
    Dash = 20,
    Invoke = 21,
    SetTriggerMovePattern = 22,
    Destroy = 23,
    // The player's own.
    KeepOnFloor = 1000,
    TweeningPosY = 1001,
    KeepOnFloorPoint = 1002,
    TriggerPlayerAction = 1003
};

/// Kinds of events that scripts may send, for their own use.
enum class TEventType : std::int32_t
{
    None = 0,
    Talk = 1,
    GetHurt = 2,
    GetBonus = 3,
    GetHostage = 4,
    CheckGameCanEnd = 5
};

/// Entry of a level's script, run by a block or a trigger. Its kind decides which values count.
class TActionEvent : public Counted
{
    REGISTERED(TActionEvent)

public:
    BlockEventType blockRootEventType = BlockEventType::ChangeBlockWrapMode;
    BlockWrapMode blockWrapMode = BlockWrapMode::Hold;
    BlockGenerateMode blockGenerateMode = BlockGenerateMode::SinglePrefab;
    std::string luaEventName = "TINYGAME_CS_CALL_LUA"; ///< for the level data: all are sent by this one
    std::int32_t luaEventType = 1;
    std::string luaEventParam;
    TPlayerActionType playerActionType = TPlayerActionType::CreateGhost;
    float attractBonusDistance = 2;
    float attractBonusSmoothness = 5;
    float duration = 3; ///< seconds
    Vector3 forceDirection{1, 0, 0};
    float forceFactor = 1;
    float damp = 0;
    std::int32_t intValue = 0;
    float floatValue = 0;
    bool boolValue = false;
    std::string stringValue;
    Vector3 vector2Value{1, 1, 0};
    Vector3 vector3Value{1, 1, 1};
    Ref<Object> objectValue;
    Ref<Event<>> onInvoke = New<Event<>>();
    bool cameraFollow = true;

    Vector3 force() const { return forceDirection * forceFactor; }
};

using TActionEvents = std::vector<Ref<TActionEvent>>;

} // namespace TinyGame

ENUMERATION(TinyGame::BlockWrapMode)
ENUMERATION(TinyGame::BlockGenerateMode)
ENUMERATION(TinyGame::TriggerType)
ENUMERATION(TinyGame::BlockEventType)
ENUMERATION(TinyGame::TPlayerActionType)
ENUMERATION(TinyGame::TEventType)

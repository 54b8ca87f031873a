/*
 * Registers the enumerations and fields of level events under their C++ names, so that they can be
 * reached by name from outside the code. It holds no behaviour: the numbers and defaults come from
 * the header, and a new enumerator or field stays unreachable by name until it is added here.
 */
#include "client/minigame/TActionEvent.h"

#include "engine/objects/Register.h"

using namespace TinyGame;

// Turns the enumerator into both its name and its value, so the two can't drift apart; renaming
// one in the header also renames it for outside users. It relies on a local alias `Type` in each
// block that uses it.
#define VALUE(name) c.Value(#name, Type::name)

REGISTER_ENUM(BlockWrapMode)
{
    using Type = BlockWrapMode;
    VALUE(Hold);
    VALUE(Loop);
    VALUE(LoopOne);
}

REGISTER_ENUM(BlockGenerateMode)
{
    using Type = BlockGenerateMode;
    VALUE(SinglePrefab);
    VALUE(MultipsPrefabs);
    VALUE(DefaultPrefabs);
}

REGISTER_ENUM(TriggerType)
{
    using Type = TriggerType;
    VALUE(OnInit);
    VALUE(OnPassHeap);
}

REGISTER_ENUM(BlockEventType)
{
    using Type = BlockEventType;
    VALUE(ChangeBlockWrapMode);
    VALUE(ChangeBlockGenerateMode);
    VALUE(SendLuaEvent);
    VALUE(AddPlayerAction);
    VALUE(Camera);
    VALUE(ChangeGameState);
}

// Values are taken from the enumerators, not from their position here: `Destroy` is 23 and
// `KeepOnFloor`, right after it, is 1000. The order of these lines therefore doesn't matter to the
// numbers.
REGISTER_ENUM(TPlayerActionType)
{
    using Type = TPlayerActionType;
    VALUE(AddForce);
    VALUE(CreateGhost);
    VALUE(AttractBonus);
    VALUE(Shield);
    VALUE(Invincible);
    VALUE(GetHurt);
    VALUE(MoveFactor);
    VALUE(PlayAnimeInt);
    VALUE(PlayAnimeString);
    VALUE(PlayerControllable);
    VALUE(GetBonus);
    VALUE(GetHostage);
    VALUE(PlayerSimulation);
    VALUE(CameraFollow);
    VALUE(CameraSwitchInt);
    VALUE(CameraSwitchString);
    VALUE(SetAnimatorTrigger);
    VALUE(SetAnimatorInteger);
    VALUE(PlayerEffect);
    VALUE(SelfPlayerEffect);
    VALUE(Dash);
    VALUE(Invoke);
    VALUE(SetTriggerMovePattern);
    VALUE(Destroy);
    VALUE(KeepOnFloor);
    VALUE(TweeningPosY);
    VALUE(KeepOnFloorPoint);
    VALUE(TriggerPlayerAction);
}

// Shares some names with `TPlayerActionType` but not their numbers: `GetHurt` is 2 here and 5
// there.
REGISTER_ENUM(TEventType)
{
    using Type = TEventType;
    VALUE(None);
    VALUE(Talk);
    VALUE(GetHurt);
    VALUE(GetBonus);
    VALUE(GetHostage);
    VALUE(CheckGameCanEnd);
}

#undef VALUE

REGISTER(TActionEvent, Counted)
{
    c.Field<&TActionEvent::blockRootEventType>("blockRootEventType");
    c.Field<&TActionEvent::blockWrapMode>("blockWrapMode");
    c.Field<&TActionEvent::blockGenerateMode>("blockGenerateMode");
    c.Field<&TActionEvent::luaEventName>("luaEventName");
    c.Field<&TActionEvent::luaEventType>("luaEventType");
    c.Field<&TActionEvent::luaEventParam>("luaEventParam");
    c.Field<&TActionEvent::playerActionType>("playerActionType");
    c.Field<&TActionEvent::attractBonusDistance>("attractBonusDistance");
    c.Field<&TActionEvent::attractBonusSmoothness>("attractBonusSmoothness");
    c.Field<&TActionEvent::duration>("duration");
    c.Field<&TActionEvent::forceDirection>("forceDirection");
    c.Field<&TActionEvent::forceFactor>("forceFactor");
    c.Field<&TActionEvent::damp>("damp");
    c.Field<&TActionEvent::intValue>("intValue");
    c.Field<&TActionEvent::floatValue>("floatValue");
    c.Field<&TActionEvent::boolValue>("boolValue");
    c.Field<&TActionEvent::stringValue>("stringValue");
    c.Field<&TActionEvent::vector2Value>("vector2Value");
    c.Field<&TActionEvent::vector3Value>("vector3Value");
    c.Field<&TActionEvent::objectValue>("objectValue");
    c.Field<&TActionEvent::onInvoke>("onInvoke");
    c.Field<&TActionEvent::cameraFollow>("cameraFollow");
    // A property because nothing is stored: it is worked out on reading as direction times factor.
    // Direction (1, 0, 0) with factor 3 gives (3, 0, 0); to change it, set those two fields.
    c.Property<&TActionEvent::force>("force");
}

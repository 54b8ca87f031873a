/*
 * Registers the node classes of the behaviour graph together with their fields and enumerations.
 * BehaviourNode::ToText walks these registrations: a field's name here becomes the key in the Lua
 * table, so renaming an entry changes what the scripts read even if the C++ member keeps its name.
 * Types matter too, since NodeDataFormat has cases for bool, text, float and vector and reads the
 * rest as a 32-bit integer.
 */
#include "client/story/graphs/BehaviourNodes.h"

#include "engine/objects/Register.h"

// "menu" is the node's place in the list that designers choose from.

REGISTER_ENUM(TaskCondition)
{
    // The export writes the number, not these names: TaskAccepted goes out as conditionType = 1.
    c.Value("TaskFinished", TaskCondition::TaskFinished);
    c.Value("TaskAccepted", TaskCondition::TaskAccepted);
    c.Value("TaskExisted", TaskCondition::TaskExisted);
}

REGISTER_ENUM(TriggerHotRadiusConditionNode::ConditionType)
{
    c.Value("HotRadiusOut", TriggerHotRadiusConditionNode::ConditionType::HotRadiusOut);
    c.Value("HotRadiusIn", TriggerHotRadiusConditionNode::ConditionType::HotRadiusIn);
}

// ExportLua finds its starting node by this exact class; a graph needs one and may not have two.
REGISTER(RootNode, BehaviourNode)
{
    c.Constant("menu", "RootNode");
}

REGISTER(LogNode, BehaviourNode)
{
    c.Constant("menu", "LogNode");
    // Quotes and line breaks in the text are escaped on export, so it stays one Lua string.
    c.Field<&LogNode::log>("log");
}

REGISTER(LoopNode, BehaviourNode)
{
    c.Constant("menu", "LoopNode");
    // With times at 3, the entry gets the line "times = 3,".
    c.Field<&LoopNode::times>("times");
}

REGISTER(SleepNode, BehaviourNode)
{
    c.Constant("menu", "SleepNode");
    c.Field<&SleepNode::time>("time");
}

REGISTER(EntityBubbleNode, BehaviourNode)
{
    c.Constant("menu", "NpcNode/气泡(EntityBubbleNode)");
    // Empty content is still written, as content = ''.
    c.Field<&EntityBubbleNode::content>("content");
    c.Field<&EntityBubbleNode::time>("time");
}

REGISTER(EntityLookatNode, BehaviourNode)
{
    c.Constant("menu", "NpcNode/实体旋转Y轴(EntityLookatNode)");
    // An integer in this node but a float in SleepNode and EntityBubbleNode, so the export formats
    // it through a different case.
    c.Field<&EntityLookatNode::time>("time");
    c.Field<&EntityLookatNode::lookatY>("lookatY");
}

REGISTER(NpcActionNode, BehaviourNode)
{
    c.Constant("menu", "NpcNode/NpcActionNode");
    c.Field<&NpcActionNode::actionName>("actionName");
    c.Field<&NpcActionNode::voice>("voice");
}

REGISTER(NpcFollowNode, BehaviourNode)
{
    // Without fields of its own, the entry holds just nodeType, input and output.
    c.Constant("menu", "NpcNode/NpcFollowNode");
}

REGISTER(NpcGroupTalkNode, BehaviourNode)
{
    c.Constant("menu", "NpcNode/NpcGroupTalkNode");
    c.Field<&NpcGroupTalkNode::npcId>("npcId");
    c.Field<&NpcGroupTalkNode::voice>("voice");
    c.Field<&NpcGroupTalkNode::talkContent>("talkContent");
    c.Field<&NpcGroupTalkNode::time>("time");
}

REGISTER(NpcMoveNode, BehaviourNode)
{
    c.Constant("menu", "NpcNode/NpcMoveNode");
    c.Field<&NpcMoveNode::speed>("speed");
    // Goes out as a Lua table of three numbers, such as point = {1.5,0.5,2.5}.
    c.Field<&NpcMoveNode::point>("point");
    c.Field<&NpcMoveNode::angleY>("angleY");
}

REGISTER(NpcMoveWaitPlayerNode, BehaviourNode)
{
    c.Constant("menu", "NpcNode/移动等待玩家(NpcMoveWaitPlayerNode)");
    c.Field<&NpcMoveWaitPlayerNode::speed>("speed");
    c.Field<&NpcMoveWaitPlayerNode::point>("point");
    c.Field<&NpcMoveWaitPlayerNode::playerDis>("playerDis");
    c.Field<&NpcMoveWaitPlayerNode::disOutNpcBubble>("disOutNpcBubble");
    c.Field<&NpcMoveWaitPlayerNode::disOutNpcAnim>("disOutNpcAnim");
    c.Field<&NpcMoveWaitPlayerNode::disOutPlayerBubble>("disOutPlayerBubble");
    c.Field<&NpcMoveWaitPlayerNode::disOutFaceToPlayer>("disOutFaceToPlayer");
    // An untouched -1 is exported as well; ToText leaves no field out for holding its default.
    c.Field<&NpcMoveWaitPlayerNode::disOutGuideId>("disOutGuideId");
}

REGISTER(NpcTaskConditionNode, BehaviourNode)
{
    c.Constant("menu", "NpcNode/NpcTaskConditionNode");
    c.Field<&NpcTaskConditionNode::taskId>("taskId");
    // Shares TaskCondition with TriggerTaskConditionNode, so a new enumerator reaches both.
    c.Field<&NpcTaskConditionNode::conditionType>("conditionType");
}

REGISTER(NpcVisibleNode, BehaviourNode)
{
    c.Constant("menu", "NpcNode/NpcVisibleNode");
    c.Field<&NpcVisibleNode::visible>("visible");
}

REGISTER(TaskConditionCheckNode, BehaviourNode)
{
    c.Constant("menu", "NpcNode/TaskConditionCheckNode");
    c.Field<&TaskConditionCheckNode::taskId>("taskId");
    c.Field<&TaskConditionCheckNode::pos>("pos");
    c.Field<&TaskConditionCheckNode::target>("target");
}

REGISTER(TriggerActionNode, BehaviourNode)
{
    c.Constant("menu", "TriggerNode/TriggerActionNode");
    c.Field<&TriggerActionNode::actionName>("actionName");
}

REGISTER(TriggerHotRadiusConditionNode, BehaviourNode)
{
    c.Constant("menu", "TriggerNode/TriggerHotRadiusConditionNode");
    // Same key as in the task condition nodes but another enumeration: 0 is HotRadiusOut here and
    // TaskFinished there.
    c.Field<&TriggerHotRadiusConditionNode::conditionType>("conditionType");
}

REGISTER(TriggerTaskActionConditionNode, BehaviourNode)
{
    c.Constant("menu", "TriggerNode/TriggerTaskActionConditionNode");
    c.Field<&TriggerTaskActionConditionNode::taskActionId>("taskActionId");
}

REGISTER(TriggerTaskConditionNode, BehaviourNode)
{
    c.Constant("menu", "TriggerNode/TriggerTaskConditionNode");
    c.Field<&TriggerTaskConditionNode::taskId>("taskId");
    c.Field<&TriggerTaskConditionNode::conditionType>("conditionType");
}

REGISTER(TriggerVisibleNode, BehaviourNode)
{
    c.Constant("menu", "TriggerNode/TriggerVisibleNode");
    // A bool goes out as the Lua word true or false, without quotes.
    c.Field<&TriggerVisibleNode::visible>("visible");
}

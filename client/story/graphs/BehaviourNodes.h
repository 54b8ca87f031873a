/*
 * Plain data classes for the nodes of a behaviour graph, derived from BehaviourNode, which brings
 * the connections and the number. The initial values are what a new node holds and what the export
 * writes until they are changed. A member reaches the export only through its registration, so
 * adding one here takes a Field call as well.
 */
#pragma once

#include "client/story/graphs/EntityNodeGraph.h"

// Actions of characters and triggers. The export writes the fields in the order of their registration.

class RootNode : public BehaviourNode
{
    REGISTERED(RootNode)
};

class LogNode : public BehaviourNode
{
    REGISTERED(LogNode)

public:
    std::string log;
};

class LoopNode : public BehaviourNode
{
    REGISTERED(LoopNode)

public:
    std::int32_t times = 1;
};

class SleepNode : public BehaviourNode
{
    REGISTERED(SleepNode)

public:
    float time = 1;
};

class EntityBubbleNode : public BehaviourNode
{
    REGISTERED(EntityBubbleNode)

public:
    std::string content;
    float time = 0;
};

class EntityLookatNode : public BehaviourNode
{
    REGISTERED(EntityLookatNode)

public:
    // Holds whole numbers only, whereas the time of SleepNode can be a fraction.
    std::int32_t time = 1;
    float lookatY = 1;
};

class NpcActionNode : public BehaviourNode
{
    REGISTERED(NpcActionNode)

public:
    std::string actionName;
    std::string voice;
};

class NpcFollowNode : public BehaviourNode
{
    REGISTERED(NpcFollowNode)
};

class NpcGroupTalkNode : public BehaviourNode
{
    REGISTERED(NpcGroupTalkNode)

public:
    // Text, so the export puts it in quotes, unlike the numeric taskId of other nodes.
    std::string npcId;
    std::string voice;
    std::string talkContent;
    std::int32_t time = 2;
};

class NpcMoveNode : public BehaviourNode
{
    REGISTERED(NpcMoveNode)

public:
    float speed = 0;
    Vector3 point{0};
    float angleY = 0;
};

class NpcMoveWaitPlayerNode : public BehaviourNode
{
    REGISTERED(NpcMoveWaitPlayerNode)

public:
    float speed = 0;
    Vector3 point{0};
    float playerDis = 3;
    // Used while the player is farther away.
    std::string disOutNpcBubble;
    std::string disOutNpcAnim;
    std::string disOutPlayerBubble;
    bool disOutFaceToPlayer = false;
    std::int32_t disOutGuideId = -1;
};

// The export reads such a field's memory as a 32-bit integer, so the underlying type has to stay
// std::int32_t. The scripts receive the numbers, so a new enumerator must not shift the present
// ones.
enum class TaskCondition : std::int32_t
{
    TaskFinished = 0,
    TaskAccepted = 1,
    TaskExisted = 2
};

class NpcTaskConditionNode : public BehaviourNode
{
    REGISTERED(NpcTaskConditionNode)

public:
    // Starts at -1, while TaskConditionCheckNode starts its taskId at 0; both are exported as they
    // stand.
    std::int32_t taskId = -1;
    TaskCondition conditionType = TaskCondition::TaskFinished;
};

class NpcVisibleNode : public BehaviourNode
{
    REGISTERED(NpcVisibleNode)

public:
    bool visible = false;
};

class TaskConditionCheckNode : public BehaviourNode
{
    REGISTERED(TaskConditionCheckNode)

public:
    std::int32_t taskId = 0;
    Vector3 pos{0};
    std::int32_t target = 0;
};

class TriggerActionNode : public BehaviourNode
{
    REGISTERED(TriggerActionNode)

public:
    std::string actionName;
};

class TriggerHotRadiusConditionNode : public BehaviourNode
{
    REGISTERED(TriggerHotRadiusConditionNode)

public:
    // Bound to 32 bits for the same reason as TaskCondition.
    enum class ConditionType : std::int32_t
    {
        HotRadiusOut = 0,
        HotRadiusIn = 1
    };
    ConditionType conditionType = ConditionType::HotRadiusOut;
};

class TriggerTaskActionConditionNode : public BehaviourNode
{
    REGISTERED(TriggerTaskActionConditionNode)

public:
    std::int32_t taskActionId = -1;
};

class TriggerTaskConditionNode : public BehaviourNode
{
    REGISTERED(TriggerTaskConditionNode)

public:
    std::int32_t taskId = -1;
    // Left alone, this is exported as 0.
    TaskCondition conditionType = TaskCondition::TaskFinished;
};

class TriggerVisibleNode : public BehaviourNode
{
    REGISTERED(TriggerVisibleNode)

public:
    bool visible = false;
};

// These come last because a nested enumeration can be named only after its class is complete.
ENUMERATION(TaskCondition)
ENUMERATION(TriggerHotRadiusConditionNode::ConditionType)

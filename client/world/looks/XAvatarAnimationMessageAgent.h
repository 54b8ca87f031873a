#pragma once

#include "engine/animation/StateMachine.h"
#include "engine/objects/Component.h"

/// On a part's model: hears the events of its clips, and tells the scripts of the entity that shows it.
class XAvatarAnimationMessageAgent : public Component
{
    REGISTERED(XAvatarAnimationMessageAgent)

public:
    /// By clip: entity, part and event with "_" between.
    std::unordered_map<std::string, std::string> eventMap;

    void AddEvent(const std::string& key, const std::string& value) { eventMap.insert_or_assign(key, value); }
    void RemoveEvent(const std::string& overrideClipName) { eventMap.erase(overrideClipName); }
    void ClearEvent() { eventMap.clear(); }
    /// Clips call it with their name.
    void OnAnimationClipMessage(const std::string& arg);
};

/// On a state in which a fighter stands ready: a combination of blows begins anew there.
class FightStandTT : public StateBehaviour
{
    REGISTERED(FightStandTT)

public:
    void OnEnter(AnimationController& controller, int layer) override;
};

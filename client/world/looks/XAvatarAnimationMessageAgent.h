#pragma once

#include "engine/animation/StateMachine.h"
#include "engine/objects/Component.h"

/// Component on a part's model: receives the events of animation clips, and notifies the scripts of the model's entity.
class XAvatarAnimationMessageAgent : public Component
{
    REGISTERED(XAvatarAnimationMessageAgent)

public:
    /// Entity id, part type and event name, joined by "_", by clip name.
    std::unordered_map<std::string, std::string> eventMap;

    void AddEvent(const std::string& key, const std::string& value) { eventMap.insert_or_assign(key, value); }
    void RemoveEvent(const std::string& overrideClipName) { eventMap.erase(overrideClipName); }
    void ClearEvent() { eventMap.clear(); }
    /// Called by the clips' events, with the clip's name.
    void OnAnimationClipMessage(const std::string& arg);
};

/// Behaviour of a fighter's idle state: resets the triggers of a combination of blows.
class FightStandTT : public StateBehaviour
{
    REGISTERED(FightStandTT)

public:
    void OnEnter(AnimationController& controller, int layer) override;
};

#pragma once

#include "engine/animation/AnimationController.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/objects/Action.h"

/// Plays an animation and says a line when the character in focus comes near, once until that one has left again.
class SceneAnimTrigger : public Component
{
    REGISTERED(SceneAnimTrigger)

public:
    // What scripts set.
    std::int32_t mId = 0;          ///< for the callback
    std::string colliderTrigger;   ///< the state to play
    std::string colliderFinalAnim; ///< where a state machine stands when it has been played before
    std::string sound;             ///< the line's asset name
    float triggerDis = 1;
    bool trigger = false; ///< plays when someone comes near
    bool isCanRepeat = false;
    std::int32_t taskCode = 0; ///< above 0 it waits until the task is finished
    bool isFinishTask = false;
    bool checkAfterLogin =
        false; ///< it has been played before the player came: shown at its end, without a sound
    Action<int /*id*/> luaCallback;

    /// A distance of 0 stops it.
    void SetTriggerLocal(std::int32_t id, const std::string& onTrigger, float dis, bool canRepeat,
                         const std::string& pSound, std::int32_t code);
    void SetCallback(Action<int> callback) { luaCallback = std::move(callback); }
    void SetStandAnim(const std::string& name) { colliderFinalAnim = name; }
    void SetFinishTask(bool finish, bool check);
    /// Plays now, wherever anyone is.
    void PlayAnim(const std::string& stateName);
    /// Shows the end of it.
    void PlayAnimByLogin(const std::string& stateName);
    ClipState* GetState(const std::string& stateName) const;
    void Reset();

protected:
    void OnCreate() override;
    void Update() override;
    void OnDestroy() override { Reset(); }

private:
    void Fire();
    void Speak();

    Ref<ClipPlayer> m_Animation;
    Ref<AnimationController> m_Animator;
    bool beenTrigger = false;
};

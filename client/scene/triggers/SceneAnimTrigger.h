#pragma once

#include "engine/animation/AnimationController.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/objects/Action.h"

/// Plays an animation and a spoken line when the character in focus comes near, once for each visit.
class SceneAnimTrigger : public Component
{
    REGISTERED(SceneAnimTrigger)

public:
    // Set by scripts
    std::int32_t mId = 0;          ///< passed to the callback
    std::string colliderTrigger;   ///< name of the state to play
    std::string colliderFinalAnim; ///< state of the controller after an earlier visit
    std::string sound;             ///< asset name of the spoken line
    float triggerDis = 1;
    bool trigger = false; ///< plays when the character comes near
    bool isCanRepeat = false;
    std::int32_t taskCode = 0; ///< above 0: waits until this task is finished
    bool isFinishTask = false;
    bool checkAfterLogin = false; ///< played on an earlier visit: shows the end, without sound
    Action<int /*id*/> luaCallback;

    /// Sets the distance; 0 disables the trigger.
    void SetTriggerLocal(std::int32_t id, const std::string& onTrigger, float dis, bool canRepeat,
                         const std::string& pSound, std::int32_t code);
    void SetCallback(Action<int> callback) { luaCallback = std::move(callback); }
    void SetStandAnim(const std::string& name) { colliderFinalAnim = name; }
    void SetFinishTask(bool finish, bool check);
    /// Plays at once, at any distance.
    void PlayAnim(const std::string& stateName);
    /// Shows the end of the animation.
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

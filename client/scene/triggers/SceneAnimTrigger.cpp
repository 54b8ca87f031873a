#include "client/scene/triggers/SceneAnimTrigger.h"

#include "client/scene/sound/AudioManager.h"
#include "client/scene/world/LocalPlayer.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

REGISTER(SceneAnimTrigger, Component)
{
    using T = SceneAnimTrigger;
    c.Field<&T::mId>("mId");
    c.Field<&T::colliderTrigger>("colliderTrigger");
    c.Field<&T::colliderFinalAnim>("colliderFinalAnim");
    c.Field<&T::sound>("sound");
    c.Field<&T::triggerDis>("triggerDis");
    c.Field<&T::trigger>("trigger");
    c.Field<&T::isCanRepeat>("isCanRepeat");
    c.Field<&T::taskCode>("taskCode");
    c.Field<&T::isFinishTask>("isFinishTask");
    c.Field<&T::checkAfterLogin>("checkAfterLogin");
    c.Callback<&T::luaCallback>("luaCallback");
    c.Operation<&T::SetTriggerLocal>("SetTriggerLocal");
    c.Operation<&T::SetCallback>("SetCallback");
    c.Operation<&T::SetStandAnim>("SetStandAnim");
    c.Operation<&T::SetFinishTask>("SetFinishTask");
    c.Operation<&T::PlayAnim>("PlayAnim");
    c.Operation<&T::PlayAnimByLogin>("PlayAnimByLogin");
    c.Operation<&T::GetState>("GetState");
    c.Operation<&T::Reset>("Reset");
}

void SceneAnimTrigger::OnCreate()
{
    m_Animation = GetComponent<ClipPlayer>();
    m_Animator = GetComponent<AnimationController>();
}

void SceneAnimTrigger::SetTriggerLocal(std::int32_t id, const std::string& onTrigger, float dis,
                                       bool canRepeat, const std::string& pSound, std::int32_t code)
{
    mId = id;
    colliderTrigger = onTrigger;
    sound = pSound;
    triggerDis = dis;
    isCanRepeat = canRepeat;
    taskCode = code;
    trigger = dis > 0;
}

void SceneAnimTrigger::SetFinishTask(bool finish, bool check)
{
    isFinishTask = finish;
    checkAfterLogin = check;
}

ClipState* SceneAnimTrigger::GetState(const std::string& stateName) const
{
    return m_Animation ? m_Animation->GetState(stateName) : nullptr;
}

void SceneAnimTrigger::Reset()
{
    beenTrigger = false;
    colliderTrigger.clear();
    luaCallback = nullptr;
}

void SceneAnimTrigger::Update()
{
    const Transform* focus = LocalPlayer::focusTarget;
    if (Clock::frameCount() % 2 != 0 || !trigger || !focus)
        return;
    if (!(glm::distance(focus->position(), transform()->position()) < triggerDis))
    {
        checkAfterLogin = false;
        if (isCanRepeat)
            beenTrigger = false;
        return;
    }
    if (beenTrigger || colliderTrigger.empty())
    {
        checkAfterLogin = false;
        return;
    }
    if ((!m_Animation && !m_Animator) || (taskCode > 0 && !isFinishTask))
        return;
    beenTrigger = true;
    if (std::exchange(checkAfterLogin, false))
        PlayAnimByLogin(colliderTrigger);
    else
        Fire();
}

void SceneAnimTrigger::Fire()
{
    const Ref<AnimationController> animator = m_Animator;
    const ClipState* state = GetState(colliderTrigger);
    if (state && (state->normalizedTime() <= 0 || state->normalizedTime() >= 1 || !state->enabled))
    {
        m_Animation->Play(colliderTrigger);
        Speak();
    }
    if (animator)
    {
        animator->Play(colliderTrigger);
        Speak();
    }
}

void SceneAnimTrigger::Speak()
{
    if (!sound.empty())
        AudioManager::PlayTaskTalkAudio(sound);
    luaCallback.Raise(mId);
}

void SceneAnimTrigger::PlayAnim(const std::string& stateName)
{
    if (m_Animation)
        m_Animation->Play(stateName);
    else if (m_Animator)
        m_Animator->Play(stateName);
    Speak();
}

void SceneAnimTrigger::PlayAnimByLogin(const std::string& stateName)
{
    if (ClipState* state = GetState(stateName))
    {
        m_Animation->Play(stateName);
        state->setNormalizedTime(1);
    }
    if (m_Animator && !colliderFinalAnim.empty())
        m_Animator->Play(colliderFinalAnim);
}

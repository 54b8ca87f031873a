#include "client/story/stage/XSQte.h"

#include "client/story/stage/StoryScene.h"
#include "engine/device/Input.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

REGISTER(XSQte, Component)
{
    c.Field<&XSQte::scale>("scale");
}

REGISTER(XSQteStory, Component)
{
    using Q = XSQteStory;
    c.Field<&Q::timeScale>("timeScale");
    c.Field<&Q::totalTime>("totalTime");
    c.Field<&Q::isSuceess>("isSuceess");
    c.Field<&Q::m_QteUIEffect>("m_QteUIEffect");
    c.Field<&Q::m_QteUIEffectParticle>("m_QteUIEffectParticle");
    c.Field<&Q::m_KuangAnim>("m_KuangAnim");
    c.Field<&Q::qte_Audio>("qte_Audio");
    c.Callback<&Q::onQteCallBack>("onQteCallBack");
    c.Unused({"m_LastTime", "isCallback"});
}

void XSQte::OnEnable()
{
    Clock::OverrideTimeScale(*this, scale);
}

void XSQte::OnDisable()
{
    Clock::ReleaseTimeScale(*this);
}

void XSQteStory::OnEnable()
{
    Clock::OverrideTimeScale(*this, timeScale);
    isSuceess = false;
    isCallback = m_isOpen = true;
    m_LastTime = Clock::unscaledTime();
    if (!m_QteUIEffectParticle)
        if (const SceneObject* effect = StoryScene::Show(*this, m_QteUIEffect, transform()))
        {
            m_QteUIEffectParticle = effect->GetComponentInChildren<ParticleSystem>(true);
            m_KuangAnim = effect->GetComponentInChildren<ClipPlayer>(true);
        }
    ShowEffect(true);
    if (!m_KuangAnim || !m_KuangAnim->clip)
        Log::Warning("XSQteStory::OnEnable  m_KuangAnim is null  QTE 的进度条动画是空的");
}

void XSQteStory::Update()
{
    const double passed = Clock::unscaledTime() - m_LastTime;
    if (!m_isOpen)
        return;
    // A thumb may still lie where the stick was, so that the tap is that of another finger.
    if (Input::GetMouseButtonDown(0) ||
        std::ranges::find(Input::touches(), TouchPhase::Began, &Touch::phase) != Input::touches().end())
        return Answer(true);
    if (Clock::HasCome(totalTime, passed))
        return Answer(false);
    if (m_QteUIEffectParticle)
        m_QteUIEffectParticle->Simulate(static_cast<float>(passed));
    ClipState* progress =
        m_KuangAnim && m_KuangAnim->clip ? m_KuangAnim->GetState(m_KuangAnim->clip->name()) : nullptr;
    if (!progress)
        return;
    progress->setNormalizedTime(passed / totalTime);
    m_KuangAnim->Sample();
}

void XSQteStory::Answer(bool success)
{
    isSuceess = success;
    if (success && qte_Audio)
        qte_Audio->Play();
    const Ref<XSQteStory> self = this; // a listener may end the story
    const bool tells = std::exchange(isCallback, false);
    Close();
    if (tells && self)
        onQteCallBack(success);
}

void XSQteStory::ShowEffect(bool shown)
{
    if (m_QteUIEffectParticle)
        m_QteUIEffectParticle->sceneObject()->SetActive(shown);
    if (m_KuangAnim)
        m_KuangAnim->sceneObject()->SetActive(shown);
}

void XSQteStory::Close()
{
    if (!std::exchange(m_isOpen, false))
        return;
    Clock::ReleaseTimeScale(*this);
    ShowEffect(false);
}

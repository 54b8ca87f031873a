#pragma once

#include "engine/animation/ClipPlayer.h"
#include "engine/media/AudioSource.h"
#include "engine/objects/Action.h"
#include "engine/rendering/renderers/ParticleSystem.h"

/// Slow motion while it is there.
class XSQte : public Component
{
    REGISTERED(XSQte)

public:
    float scale = 0.02f;

protected:
    void OnEnable() override;
    void OnDisable() override;
};

/// Asks the player for a tap before the time is over, in slow motion. Each time it is enabled it asks once.
class XSQteStory : public Component
{
    REGISTERED(XSQteStory)

public:
    float timeScale = 0.02f;
    float totalTime = 2; ///< seconds that slow motion does not stretch
    bool isSuceess = false;
    Action<bool /*isInTime*/> onQteCallBack;
    Ref<SceneObject> m_QteUIEffect; ///< template with particles and the frame that runs out
    Ref<AudioSource> qte_Audio;     ///< of a tap in time

protected:
    void OnEnable() override;
    void Update() override;
    void OnDisable() override { Close(); }

private:
    void ShowEffect(bool shown);
    void Answer(bool success);
    void Close();

    bool isCallback = true; ///< the callback is still due
    bool m_isOpen = false;
    double m_LastTime = -1; ///< unscaled time of its start
    Ref<ParticleSystem> m_QteUIEffectParticle;
    Ref<ClipPlayer> m_KuangAnim; ///< the frame
};

// Recording of animations, which scripts then show at any time of the recording.

#include "client/world/entities/GMEntity.h"
#include "engine/animation/AnimationClip.h"
#include "engine/animation/AskedNames.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

static const std::int32_t s_ride_hash = AskedNames::Own("rideTrigger");

EXTEND(GMEntity)
{
    using E = GMEntity;
    c.Operation<&E::Anim_Set>("Anim_Set");
    c.Operation<&E::Anim_Play>("Anim_Play");
    c.Operation<&E::Anim_Stop>("Anim_Stop");
    c.Operation<&E::Anim_SetUpdateTime>("Anim_SetUpdateTime");
    c.Operation<&E::Anim_Reset>("Anim_Reset");
    c.Field<&E::recorderStopTime>("recorderStopTime");
}

template <class F>
void GMEntity::ForBaked(F&& act) const
{
    mainAvatarAnimators.ForEach(m_bake.tag,
                                [&](AnimationController& controller)
                                {
                                    if (m_bake.checkClipExist.empty() ||
                                        Anim_GetAnimationClip(&controller, m_bake.checkClipExist))
                                        act(controller);
                                });
}

void GMEntity::Anim_Set(std::int32_t trigger, std::int32_t integer, std::int32_t integerValue,
                        Action<float> recorderDone, std::int32_t tag, const std::string& checkClipExist)
{
    if (!m_mainAvatar || mainAvatarAnimators.empty())
        return;
    m_bake = {trigger, integer, integerValue, checkClipExist, tag, std::move(recorderDone), true};
    Anim_Bake();
}

void GMEntity::Anim_Play()
{
    m_bake.isPlaying = true;
    Anim_Bake();
}

void GMEntity::Anim_Stop()
{
    m_bake.isPlaying = false;
    m_bake.currentTime = 0;
}

void GMEntity::Anim_Bake()
{
    if (!m_bake.isPlaying || mainAvatarAnimators.empty())
        return;
    ForBaked(
        [&](AnimationController& controller)
        {
            std::string lastName = Anim_StateName(controller, false);
            const float lastTime = Anim_StateTime(controller);
            controller.StopPlayback();
            controller.StopRecording();
            controller.Set(m_bake.trigger, 1);
            controller.Set(m_bake.integer, m_bake.integerValue);
            if (m_bake.trigger == s_ride_hash)
                return;
            const Ref<GMEntity> self = this;
            const Ref<AnimationController> again = &controller;
            const auto record = [self, again]
            {
                if (!again || !self->m_mainAvatar)
                    return;
                again->Rebind();
                again->Set(self->m_bake.trigger, 1);
                again->Set(self->m_bake.integer, self->m_bake.integerValue);
                self->m_recording.Run(self->Anim_Record(again));
            };
            Anim_CheckAnimationClipIsNullEx(controller, record, std::move(lastName), lastTime);
        });
    const Action<float> done = m_bake.recorderDone; // copy, since a listener may start another recording
    done.Raise(recorderStopTime);
}

Ref<Routine> GMEntity::Anim_Record(Ref<AnimationController> controller)
{
    constexpr float c_seconds = 6;
    constexpr int c_maxFrames = 10000;
    co_await NextFrame();
    if (!controller)
        co_return;
    controller->StopPlayback();
    controller->recorderStartTime = 0;
    m_bake.isRecord = true;
    const AnimationClip* clip = Anim_GetAnimationClip(controller, Anim_StateName(*controller, true));
    if (!clip)
        clip = controller->GetClip();
    if (!clip || !(clip->frameRate > 0))
        co_return;
    const float rate = clip->frameRate;
    const int frames = static_cast<int>(std::min(rate * c_seconds + 2, float(c_maxFrames)));
    controller->StartRecording(frames);
    for (int i = 1; i < frames; ++i)
        controller->Advance(1 / rate);
    controller->StopRecording();
    controller->StartPlayback();
    recorderStopTime = std::max(recorderStopTime, static_cast<float>(controller->recorderStopTime()));
    const Action<float> done = m_bake.recorderDone;
    done.Raise(recorderStopTime);
}

void GMEntity::Anim_SetUpdateTime(float value)
{
    if (!m_bake.isRecord)
        return;
    m_bake.currentTime = value;
    if (!m_bake.isPlaying || !(value < recorderStopTime))
        return;
    ForBaked(
        [&](AnimationController& controller)
        {
            controller.playbackTime = value;
            controller.Advance(0);
        });
}

void GMEntity::Anim_Reset()
{
    m_bake = {};
    m_recording.Drop();
    ForBaked(
        [](AnimationController& controller)
        {
            controller.StopPlayback();
            controller.StopRecording();
        });
}

// Frame steps of sound and video.

#include "engine/device/Application.h"
#include "engine/media/AudioSource.h"
#include "engine/media/Microphone.h"
#include "engine/media/Sound.h"
#include "engine/media/VideoPlayer.h"
#include "engine/media/Voice.h"
#include "engine/objects/AtStart.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Frame.h"

namespace
{
// Joins the frame loop. The steps that take a duration get the unscaled one, so sound and video
// ignore the time scale.
const AtStart s_joined = []
{
    Frame::Add(Phase::Media,
               []
               {
                   Sound::SetMuted(Application::paused()); // nobody wants to hear a game in the background
                   // Renders after the muting, so that the mute already holds for this frame's
                   // buffer.
                   Sound::Advance(Clock::unscaledDeltaTime(), &AudioSource::FeedAll);
                   Voice::AdvanceFading(Clock::unscaledDeltaTime());
                   AudioSource::AdvanceAll(Clock::unscaledDeltaTime());
                   // Has to come at least once a second, which is all that the capture device
                   // holds.
                   Microphone::Advance();
                   VideoPlayer::AdvanceAll(Clock::unscaledDeltaTime());
               });
    Frame::Add(Phase::SpatialSound, &AudioSource::HearAll);
    Frame::Add(Phase::Pictures, &VideoPlayer::ShowAll);
    Frame::Add(Phase::Reset, &Microphone::Reset);
};
} // namespace

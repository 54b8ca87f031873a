#include "engine/media/Voice.h"

#include "engine/media/AudioClip.h"
#include "engine/media/Sound.h"
#include "engine/media/SoundBuffer.h"
#include "engine/media/SoundStream.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/State.h"

#include <AL/al.h>
#include <AL/alext.h>

namespace
{
/// Source whose voice has ended. It fades out, since a wave that is cut off clicks.
struct FadingSource
{
    ALuint id = 0;
    std::shared_ptr<SoundBuffer> buffer;             ///< that it plays
    std::deque<std::shared_ptr<SoundBuffer>> pieces; ///< of a long clip
    double left = 0.05;                              ///< seconds; the library mixes at least every 0.025

    ~FadingSource() { alDeleteSources(1, &id); }
};
State<std::vector<std::unique_ptr<FadingSource>>> s_fading;
} // namespace

Voice::Voice() : Voice(nullptr, 0) {}

Voice::Voice(Ref<AudioClip> clip, double delay) : m_isClip(clip), m_clip(std::move(clip)), m_delay(delay)
{
    if (!Sound::Open())
        return;
    alGetError();
    alGenSources(1, &m_id);
    if (alGetError() != AL_NO_ERROR)
    {
        m_id = 0;
        Log::Warning("Too many sounds play at once");
        return;
    }
    alSourcei(m_id, AL_SOURCE_RELATIVE, AL_TRUE);
    alSourcef(m_id, AL_MAX_GAIN, 5);
    if (m_clip)
        m_stream = m_clip->Stream();
}

Voice::~Voice()
{
    if (!m_id)
        return;
    alSourcef(m_id, AL_GAIN, 0);
    s_fading.push_back(std::make_unique<FadingSource>(m_id, std::move(m_buffer), std::move(m_pieces)));
}

void Voice::AdvanceFading(double seconds)
{
    // The time of a frame may lie before the end of the voice, so one more follows.
    std::erase_if(s_fading.stored(),
                  [&](auto& source) { return std::exchange(source->left, source->left - seconds) < 0; });
}

void Voice::Attach()
{
    if (!m_clip)
        return;
    std::shared_ptr<SoundBuffer> wanted = m_clip->Buffer(m_inSpace);
    // A clip that was written to goes on as it was.
    if (m_buffer && m_buffer->channels() == wanted->channels())
        return;
    ALint at = 0;
    alGetSourcei(m_id, AL_SAMPLE_OFFSET, &at);
    alSourceStop(m_id);
    alSourcei(m_id, AL_BUFFER, ALint(wanted->id()));
    alSourcei(m_id, AL_SAMPLE_OFFSET, at);
    if (m_hasBegun)
        alSourcePlay(m_id);
    if (m_hasBegun && m_isPaused)
        alSourcePause(m_id);
    m_buffer = std::move(wanted);
}

void Voice::Hear(const SpatialSound& hearing, bool loop)
{
    if (!m_id || m_hasEnded)
        return;
    m_loop = loop;
    if (!m_stream || !m_hasBegun)
        m_inSpace = hearing.inSpace;
    if (m_stream)
        Feed();
    else if (m_isClip)
    {
        Attach();
        alSourcei(m_id, AL_LOOPING, loop);
    }
    alSourcef(m_id, AL_GAIN, std::clamp(hearing.gain, 0.0f, 5.0f));
    // The library looks along -z.
    alSource3f(m_id, AL_POSITION, hearing.direction.x, hearing.direction.y, -hearing.direction.z);
    alSourcef(m_id, AL_SOURCE_RADIUS, hearing.spread);
    const SoundBuffer* heard = m_buffer ? m_buffer.get() : m_pieces.empty() ? nullptr : m_pieces.back().get();
    alSourcei(m_id, AL_DIRECT_CHANNELS_SOFT, heard && heard->channels() == 2);
    if (m_hasBegun || m_isPaused || !Clock::HasCome(m_delay, 0) || !heard)
        return;
    alSourcePlay(m_id);
    m_hasBegun = true;
}

void Voice::DropPlayed()
{
    ALint played = 0;
    alGetSourcei(m_id, AL_BUFFERS_PROCESSED, &played);
    for (; played > 0 && !m_pieces.empty(); --played, m_pieces.pop_front())
    {
        ALuint id = 0;
        alSourceUnqueueBuffers(m_id, 1, &id);
        m_dropped += m_pieces.front()->length();
    }
}

void Voice::Feed()
{
    constexpr std::size_t c_ahead = 4; // pieces: a second, longer than a frame ever lasts
    if (!m_stream || !m_id)
        return;
    DropPlayed();
    // One at a time, so that no frame has to decode much.
    if (m_pieces.size() < c_ahead)
        if (std::shared_ptr<SoundBuffer> next = m_stream->Next(m_inSpace, m_loop))
            Add(std::move(next));
}

void Voice::Add(std::shared_ptr<SoundBuffer> piece)
{
    if (!m_id)
        return;
    DropPlayed();
    ALuint id = piece->id();
    alSourceQueueBuffers(m_id, 1, &id);
    m_pieces.push_back(std::move(piece));
    // It stops when the pieces come too late.
    ALint state = AL_PLAYING;
    alGetSourcei(m_id, AL_SOURCE_STATE, &state);
    if (!m_hasBegun || m_isPaused || state != AL_STOPPED)
        return;
    alSourcePlay(m_id);
    if (m_isWaiting)
        alSourcePause(m_id); // a stopped one would count its new pieces as played
}

void Voice::KeepTo(double seconds, double slack)
{
    if (!m_id || !m_hasBegun || m_isPaused)
        return;
    DropPlayed();
    float heard = 0; // of the pieces that are left
    alGetSourcef(m_id, AL_SEC_OFFSET, &heard);
    const double ahead = m_dropped + heard - seconds;
    m_ahead += (ahead - m_ahead) / 4;
    if (m_isWaiting && ahead <= 0)
    {
        m_isWaiting = false;
        alSourcePlay(m_id);
    }
    else if (!m_isWaiting && m_ahead > slack && ahead > 0)
    {
        m_isWaiting = true;
        alSourcePause(m_id);
    }
    else if (!m_pieces.empty() && m_ahead < -slack && ahead < 0)
        // Refused beyond the last piece.
        alSourcef(m_id, AL_SEC_OFFSET, static_cast<float>(seconds - m_dropped));
    else
        return;
    m_ahead = 0;
}

void Voice::Pause()
{
    m_isPaused = true;
    if (m_hasBegun)
        alSourcePause(m_id);
}

void Voice::Resume()
{
    // One that had just ended when it was paused would begin again.
    ALint state = AL_STOPPED;
    if (m_hasBegun)
        alGetSourcei(m_id, AL_SOURCE_STATE, &state);
    if (state == AL_PAUSED)
        alSourcePlay(m_id);
    m_isPaused = m_isWaiting = false;
}

void Voice::Advance(double seconds)
{
    if (m_isPaused)
        return;
    if (!m_hasBegun)
        m_delay -= seconds;
    ALint state = AL_STOPPED;
    if (m_id)
        alGetSourcei(m_id, AL_SOURCE_STATE, &state);
    const bool hasMore = m_stream && !m_stream->isOver();
    const bool isOver = m_hasBegun ? state == AL_STOPPED && !hasMore : !m_clip;
    m_hasEnded = !m_id || (m_isClip && isOver);
}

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
/// The library fades in what does not begin at the very start of its buffers.
constexpr float c_fadeIn = 1e-3f; // seconds
/// Pieces of a long clip that lie ready: a second, longer than a frame ever lasts.
constexpr std::size_t c_ahead = 4;

/// Source that its voice has left. It fades out, since a wave that is cut off clicks.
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
    if (m_clip)
        m_stream = m_clip->Stream();
}

Voice::~Voice()
{
    Leave();
}

void Voice::AdvanceFading(double seconds)
{
    // The time of a frame may lie before the end of the voice, so one more follows.
    std::erase_if(s_fading.stored(),
                  [&](auto& source) { return std::exchange(source->left, source->left - seconds) < 0; });
}

void Voice::Start()
{
    if (!m_buffer && m_pieces.empty())
        return;
    if (Sound::Open())
    {
        alGetError();
        alGenSources(1, &m_id);
        if (alGetError() != AL_NO_ERROR)
        {
            m_id = 0;
            Log::Warning("Too many sounds play at once");
        }
    }
    if (!m_id)
    {
        m_hasEnded = true;
        return;
    }
    alSourcei(m_id, AL_SOURCE_RELATIVE, AL_TRUE);
    alSourcef(m_id, AL_MAX_GAIN, 5);
    if (m_buffer)
        alSourcei(m_id, AL_BUFFER, ALint(m_buffer->id()));
    for (const auto& piece : m_pieces)
        Queue(*piece);
    Place();
    if (m_hasBegun)
        alSourcef(m_id, AL_SEC_OFFSET, std::max(float(m_position), c_fadeIn));
    alSourcePlay(m_id);
    m_hasBegun = true;
}

void Voice::Leave()
{
    if (!m_id)
        return;
    m_position = Position();
    alSourcef(m_id, AL_GAIN, 0);
    s_fading.push_back(std::make_unique<FadingSource>(std::exchange(m_id, 0), m_buffer, m_pieces));
}

double Voice::Position() const
{
    if (!m_id)
        return m_position;
    float position = 0;
    alGetSourcef(m_id, AL_SEC_OFFSET, &position);
    return position;
}

void Voice::Queue(const SoundBuffer& piece)
{
    const ALuint id = piece.id();
    alSourceQueueBuffers(m_id, 1, &id);
}

void Voice::Attach()
{
    if (!m_clip)
        return;
    std::shared_ptr<SoundBuffer> wanted = m_clip->Buffer(m_inSpace);
    // A clip that was written to goes on as it was.
    if (m_buffer && m_buffer->channels() == wanted->channels())
        return;
    Leave();
    m_buffer = std::move(wanted);
}

void Voice::Place()
{
    alSourcef(m_id, AL_GAIN, std::clamp(m_heard.gain, 0.0f, 5.0f));
    // The library looks along -z.
    alSource3f(m_id, AL_POSITION, m_heard.direction.x, m_heard.direction.y, -m_heard.direction.z);
    alSourcef(m_id, AL_SOURCE_RADIUS, m_heard.spread);
    const SoundBuffer* buffer = m_buffer           ? m_buffer.get()
                                : m_pieces.empty() ? nullptr
                                                   : m_pieces.back().get();
    alSourcei(m_id, AL_DIRECT_CHANNELS_SOFT, buffer && buffer->channels() == 2);
    alSourcei(m_id, AL_LOOPING, m_buffer && m_loop);
}

void Voice::Hear(const SpatialSound& heard, bool loop)
{
    if (m_hasEnded)
        return;
    m_heard = heard;
    m_loop = loop;
    if (!m_stream || !m_hasBegun)
        m_inSpace = heard.inSpace;
    if (m_stream)
        Feed();
    else if (m_isClip)
        Attach();
    if (m_id)
        Place();
    else if (!m_isPaused && !m_isWaiting && Clock::HasCome(m_delay, 0) && isReady())
        Start();
}

/// Music often begins with a scene, whose first frames last long.
bool Voice::isReady() const
{
    return !m_stream || m_pieces.size() >= c_ahead || m_stream->isOver();
}

void Voice::DropPlayed()
{
    ALint played = 0;
    if (m_id)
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
    if (!m_stream || m_hasEnded)
        return;
    DropPlayed();
    // One at a time, so that no frame has to decode much.
    if (m_pieces.size() < c_ahead)
        if (std::shared_ptr<SoundBuffer> next = m_stream->Next(m_inSpace, m_loop))
            Add(std::move(next));
}

void Voice::Add(std::shared_ptr<SoundBuffer> piece)
{
    if (m_hasEnded)
        return;
    DropPlayed();
    m_pieces.push_back(std::move(piece));
    if (!m_id)
        return;
    Queue(*m_pieces.back());
    // It stops when the pieces come too late.
    ALint state = AL_PLAYING;
    alGetSourcei(m_id, AL_SOURCE_STATE, &state);
    if (state != AL_STOPPED)
        return;
    alSourcef(m_id, AL_SEC_OFFSET, c_fadeIn);
    alSourcePlay(m_id);
}

void Voice::KeepTo(double seconds, double slack)
{
    if (!m_hasBegun || m_isPaused)
        return;
    DropPlayed();
    const double ahead = m_dropped + Position() - seconds;
    m_ahead += (ahead - m_ahead) / 4;
    if (m_isWaiting && ahead <= 0)
    {
        m_isWaiting = false;
        Start();
    }
    else if (!m_isWaiting && m_ahead > slack && ahead > 0)
    {
        Leave();
        m_isWaiting = true;
    }
    else if (m_id && m_ahead < -slack && ahead < 0)
    {
        double end = m_dropped;
        for (const auto& piece : m_pieces)
            end += piece->length();
        if (seconds < end)
        {
            Leave();
            m_position = seconds - m_dropped;
            Start();
        }
    }
    else
        return;
    m_ahead = 0;
}

void Voice::Pause()
{
    Advance(0); // one that has just ended would begin again
    DropPlayed();
    Leave();
    m_isPaused = true;
}

void Voice::Resume()
{
    m_isWaiting = false;
    if (std::exchange(m_isPaused, false) && m_hasBegun && !m_hasEnded)
        Start();
}

void Voice::Advance(double seconds)
{
    if (m_isPaused || !m_isClip)
        return;
    if (!m_hasBegun)
        m_delay -= seconds;
    ALint state = AL_PLAYING;
    if (m_id)
        alGetSourcei(m_id, AL_SOURCE_STATE, &state);
    const bool hasMore = m_stream && !m_stream->isOver();
    m_hasEnded |= m_hasBegun ? state == AL_STOPPED && !hasMore : !m_clip;
}

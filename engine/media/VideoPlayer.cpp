/*
 * Plays videos in step with the game's frames. AdvanceAll moves the clock of each enabled player,
 * passes newly decoded sound to its voices, takes the pictures that are due and raises the
 * callbacks; ShowAll gives the latest picture to the camera and the target texture. The clock runs
 * on over loops, in the stream's time, and never passes what has been decoded. Close drops stream,
 * voices and clock but leaves the picture up, while Stop removes that too.
 */
#include "engine/media/VideoPlayer.h"

#include "engine/media/Sound.h"
#include "engine/media/SoundBuffer.h"
#include "engine/media/VideoStream.h"
#include "engine/media/Voice.h"
#include "engine/objects/Register.h"
#include "engine/rendering/device/Graphics.h"

// Clip, address and camera are registered twice under one name: as the bare field, and as a
// property whose setter stops playback or clears the old camera. Target texture and loop need no
// setter, since they are read afresh each frame.
REGISTER(VideoPlayer, Component)
{
    c.Field<&VideoPlayer::m_clip>("clip", Marks::Content);
    c.Property<&VideoPlayer::clip, &VideoPlayer::setClip>("clip");
    c.Field<&VideoPlayer::m_address>("address", Marks::Content);
    c.Property<&VideoPlayer::address, &VideoPlayer::setAddress>("address");
    c.Field<&VideoPlayer::targetTexture>("targetTexture");
    c.Field<&VideoPlayer::m_camera>("targetCamera", Marks::Content);
    c.Property<&VideoPlayer::targetCamera, &VideoPlayer::setTargetCamera>("targetCamera");
    c.Property<&VideoPlayer::picture>("picture");
    c.Field<&VideoPlayer::loop>("loop");
    c.Field<&VideoPlayer::dropsFrames>("dropsFrames");
    c.Field<&VideoPlayer::playOnActivation>("playOnActivation");
    c.Field<&VideoPlayer::m_volumes>("volumes", Marks::Content);
    c.Operation<&VideoPlayer::Volume>("Volume");
    c.Operation<&VideoPlayer::SetVolume>("SetVolume");
    c.Operation<&VideoPlayer::Prepare>("Prepare");
    c.Operation<&VideoPlayer::Play>("Play");
    c.Operation<&VideoPlayer::Pause>("Pause");
    c.Operation<&VideoPlayer::Stop>("Stop");
    c.Property<&VideoPlayer::isPrepared>("isPrepared");
    c.Property<&VideoPlayer::playing>("playing");
    c.Property<&VideoPlayer::time>("time");
    c.Property<&VideoPlayer::length>("length");
    c.Property<&VideoPlayer::width>("width");
    c.Property<&VideoPlayer::height>("height");
    c.Callback<&VideoPlayer::onPrepared>("onPrepared");
    c.Callback<&VideoPlayer::onStarted>("onStarted");
    c.Callback<&VideoPlayer::onEndReached>("onEndReached");
    c.Callback<&VideoPlayer::onError>("onError");
}

namespace
{
std::vector<VideoPlayer*> s_enabled;

/// Handlers may end or disable any player, so the steps run over references.
void ForEachEnabled(const std::function<void(VideoPlayer&)>& step)
{
    // A player that a handler enables is not in this copy and gets its first step with the next
    // call. One disabled meanwhile still gets its step, which ends early without a stream or
    // picture.
    for (const Ref<VideoPlayer>& player : std::vector<Ref<VideoPlayer>>(s_enabled.begin(), s_enabled.end()))
        if (player)
            step(*player);
}
} // namespace

// Defined here because the header only declares VideoStream and Voice, and deleting the voices
// needs the complete type.
VideoPlayer::VideoPlayer() = default;
VideoPlayer::~VideoPlayer() = default;

void VideoPlayer::setClip(Ref<VideoClip> clip)
{
    if (clip == m_clip)
        return;
    // Only a real clip displaces the address, so clearing one source never clears the other.
    if (clip)
        m_address.clear();
    m_clip = std::move(clip);
    ChangeSource();
}

void VideoPlayer::setAddress(std::string address)
{
    if (address == m_address)
        return;
    if (!address.empty())
        m_clip = nullptr;
    m_address = std::move(address);
    ChangeSource();
}

void VideoPlayer::ChangeSource()
{
    Stop();
    if (playOnActivation)
        Play();
}

void VideoPlayer::setTargetCamera(Ref<Camera> camera)
{
    // Must precede the switch, as it works on the old camera. The next Show hands the picture to
    // the new one.
    Hide();
    m_camera = std::move(camera);
}

void VideoPlayer::Hide()
{
    // A backdrop that something else has set since then stays.
    if (m_camera && m_picture && m_camera->backdrop == m_picture)
        m_camera->backdrop = nullptr;
}

float VideoPlayer::Volume(int track) const
{
    auto at = m_volumes.find(track);
    return at == m_volumes.end() ? 1 : at->second;
}

void VideoPlayer::SetVolume(int track, float volume)
{
    m_volumes[track] = volume;
}

void VideoPlayer::Prepare()
{
    if (m_stream || !isActiveAndEnabled())
        return;
    if (m_clip)
        m_stream = std::make_shared<VideoStream>(VideoSource{{}, m_clip->bytes()});
    else if (!m_address.empty())
        m_stream = std::make_shared<VideoStream>(VideoSource{m_address, nullptr});
}

void VideoPlayer::Play()
{
    if (m_isOver)
        Close(); // the last picture stays until the first is there
    Prepare();
    // Remains false without a source or on an inactive object, where Prepare creates no stream.
    m_isPlaying = m_stream != nullptr;
    for (const auto& voice : m_voices)
        voice->Resume();
}

void VideoPlayer::Pause()
{
    m_isPlaying = false;
    for (const auto& voice : m_voices)
        voice->Pause();
}

void VideoPlayer::Stop()
{
    Close();
    Hide();
    m_picture = nullptr;
    m_shownIn = nullptr;
}

void VideoPlayer::Close()
{
    m_stream.reset();
    m_voices.clear();
    m_injectedError.clear();
    m_time = m_start = 0;
    m_isPrepared = m_isPlaying = m_hasStarted = m_isOver = false;
}

double VideoPlayer::length() const
{
    // Prepared implies an open stream, as Close resets both together. Before that only a clip
    // knows its length; an address gives 0.
    return m_isPrepared ? m_stream->file().length() : m_clip ? m_clip->length() : 0;
}

int VideoPlayer::width() const
{
    return m_isPrepared ? m_stream->file().width() : m_clip ? m_clip->width() : 0;
}

int VideoPlayer::height() const
{
    return m_isPrepared ? m_stream->file().height() : m_clip ? m_clip->height() : 0;
}

void VideoPlayer::OnEnable()
{
    s_enabled.push_back(this);
    if (playOnActivation)
        Play();
}

void VideoPlayer::OnDisable()
{
    std::erase(s_enabled, this);
    Stop();
}

void VideoPlayer::Fail(const std::string& message)
{
    // Comes first, so that a handler can start another video without having it stopped again.
    Stop();
    onError.Raise(this, message);
}

void VideoPlayer::Advance(double seconds)
{
    // Moved out of the member because Fail takes a reference, and Close clears the member before
    // the message is raised.
    if (!m_injectedError.empty())
        return Fail(std::exchange(m_injectedError, {}));
    // Handlers may replace it.
    std::shared_ptr<VideoStream> stream = m_stream;
    // After the end the stream is kept, so that length and size still answer, but it decodes no
    // further.
    if (!stream || m_isOver)
        return;
    stream->loops = loop;
    // Before the start and during a pause the time stands still, yet the stream must be advanced
    // to open and to fill its reserve.
    stream->Advance(m_hasStarted && m_isPlaying ? m_time + seconds : m_time);
    if (!stream->error().empty())
        return Fail(std::string(stream->error()));
    if (!stream->isOpen())
        return;
    for (std::size_t i = 0; i < stream->sounds.size(); ++i)
    {
        if (m_voices.size() == i)
            m_voices.push_back(std::make_unique<Voice>());
        if (!stream->sounds[i].empty())
            m_voices[i]->Add(std::make_shared<SoundBuffer>(stream->sounds[i], 2, Sound::c_rate));
    }
    if (!std::exchange(m_isPrepared, true))
        onPrepared.Raise(this);
    // The handler may have paused, stopped or replaced the video.
    if (stream != m_stream || !m_isPlaying)
        return;
    // The first picture is taken at time 0 without adding the seconds, so a slow opening skips
    // nothing.
    if (!std::exchange(m_hasStarted, true))
    {
        TakePictures();
        return onStarted.Raise(this);
    }

    // Waits for the decoder: at 1.00 with a step of 0.05 and pictures decoded until 1.02, the
    // clock stops at 1.02.
    m_time = std::min(m_time + seconds, stream->decodedUntil());
    TakePictures();
    // One long step can pass several ends: a loop of 0.5 s at time 1.2 raises the callback for 0.5
    // and 1.0, and time() is then 0.2. Stream and state are checked each round, as a handler may
    // change them.
    while (stream == m_stream && m_isPlaying && !stream->ends.empty() && m_time >= stream->ends.front())
    {
        const double end = stream->ends.front();
        stream->ends.pop_front();
        if (loop)
            m_start = end;
        else
        {
            // The voices already hold sound from the next loop, which must not be heard.
            if (stream->decodedUntil() > end) // it was to loop until just now
                m_voices.clear();
            m_time = end;
            m_isPlaying = false;
            m_isOver = true;
        }
        onEndReached.Raise(this);
    }
}

void VideoPlayer::TakePictures()
{
    std::deque<VideoFrame>& pictures = m_stream->pictures;
    std::optional<VideoFrame> newest;
    // Without looping, pictures from the end onwards belong to a next loop that was decoded in
    // advance, and are not shown.
    const double end = loop || m_stream->ends.empty() ? HUGE_VAL : m_stream->ends.front();
    while (!pictures.empty() && pictures.front().time <= m_time && pictures.front().time < end)
    {
        // With frames at 0.04 and 0.08 and the clock at 0.10, this takes 0.04 and sets the clock
        // back to 0.08, so that the other follows next time. When dropping, 0.08 replaces 0.04 at
        // once.
        if (newest && !dropsFrames)
        {
            m_time = std::min(m_time, pictures.front().time);
            break;
        }
        newest = std::move(pictures.front());
        pictures.pop_front();
    }
    if (!newest)
        return;
    if (!m_picture)
        m_picture = New<Texture>();
    m_picture->wrapMode = TextureWrap::Clamp;
    m_picture->Replace(width(), height(), std::move(newest->pixels), TextureFormat::Rgba32);
    // Marks the target as outdated, so that Show copies the new picture.
    m_shownIn = nullptr;
}

void VideoPlayer::Show()
{
    for (std::size_t i = 0; i < m_voices.size() && m_hasStarted; ++i)
    {
        m_voices[i]->Hear({.gain = Volume(int(i))});
        // A device plays on while a frame lasts long. Where every picture is shown, it would stutter with slow frames.
        if (m_isPlaying)
            m_voices[i]->KeepTo(m_time, dropsFrames ? 0.03 : 0.3);
    }
    if (!m_picture)
        return;
    if (m_camera)
        m_camera->backdrop = m_picture;
    // Copies only for a new picture or a new target, so a target set during a pause is filled too.
    if (targetTexture && m_shownIn != targetTexture)
        Graphics::Blit(m_picture, targetTexture);
    m_shownIn = targetTexture;
}

void VideoPlayer::AdvanceAll(double seconds)
{
    ForEachEnabled([seconds](VideoPlayer& player) { player.Advance(seconds); });
}

void VideoPlayer::ShowAll()
{
    ForEachEnabled([](VideoPlayer& player) { player.Show(); });
}

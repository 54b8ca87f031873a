/*
 * Plays one main clip and any number of overlapping one-shots, each through a voice of its own.
 * Enabled sources enter a shared list, over which the static functions feed, advance and update
 * the voices. Heard turns volume, mixer group and position relative to the current listener into
 * the values that a voice gets. Disabling a source takes it off the list and ends its sounds.
 */
#include "engine/media/AudioSource.h"

#include "engine/media/AudioListener.h"
#include "engine/media/Voice.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

REGISTER_ENUM(RollOff)
{
    c.Value("Logarithmic", RollOff::Logarithmic);
    c.Value("Linear", RollOff::Linear);
}

REGISTER(AudioSource, Component)
{
    c.Field<&AudioSource::m_clip>("clip", Marks::Content);
    // Content fills the field directly; code goes through setClip, which also stops what is
    // playing.
    c.Property<&AudioSource::clip, &AudioSource::setClip>("clip");
    c.Field<&AudioSource::volume>("volume");
    c.Field<&AudioSource::loop>("loop");
    c.Field<&AudioSource::playOnActivation>("playOnActivation");
    c.Field<&AudioSource::spatialBlend>("spatialBlend");
    c.Field<&AudioSource::minDistance>("minDistance");
    c.Field<&AudioSource::maxDistance>("maxDistance");
    c.Field<&AudioSource::rollOff>("rollOff");
    c.Field<&AudioSource::group>("group");
    c.Field<&AudioSource::mixer>("mixer", Marks::Content);
    c.Field<&AudioSource::mixerGroup>("mixerGroup", Marks::Content);
    c.Property<&AudioSource::playing>("playing");
    c.Operation<&AudioSource::Play>("Play", {0.0});
    c.Operation<&AudioSource::PlayOnce>("PlayOnce", {1.0});
    c.Operation<&AudioSource::Pause>("Pause");
    c.Operation<&AudioSource::Resume>("Resume");
    c.Operation<&AudioSource::Stop>("Stop");
}

namespace
{
std::vector<AudioSource*> s_enabled;
}

// Defined here, where Voice is a complete type, as destroying a unique_ptr to it requires.
AudioSource::AudioSource() = default;
AudioSource::~AudioSource() = default;

void AudioSource::setClip(Ref<AudioClip> clip)
{
    // Setting the same clip again lets it play on. Null does not take this exit.
    if (clip && clip == m_clip)
        return;
    if (m_clip || m_voice) // a clip that was unloaded reads as none, but sounds on
        Stop();
    m_clip = std::move(clip);
}

// Paused sounds do not count. Ended voices are removed in Advance, so one that exists has not
// finished as of the last step.
bool AudioSource::playing() const
{
    return (m_voice && !m_voice->isPaused()) ||
           std::ranges::any_of(m_oneShots, [](const OneShot& shot) { return !shot.voice->isPaused(); });
}

bool AudioSource::CheckActive() const
{
    // Not whether it runs already: when their object is activated, a component before it may play it.
    bool isActive = enabled() && sceneObject() && sceneObject()->activeInHierarchy();
    if (!isActive)
        Log::Warning("The sound source \"" + name() + "\" cannot play while it is inactive");
    return isActive;
}

// Replaces the main voice, so a clip that is playing starts over; one-shots go on. Without a clip,
// or while inactive, the present voice stays.
void AudioSource::Play(double delay)
{
    if (m_clip && CheckActive())
        m_voice = std::make_unique<Voice>(m_clip, delay);
}

void AudioSource::PlayOnce(Ref<AudioClip> clip, float scale)
{
    if (clip && CheckActive())
        m_oneShots.push_back({std::make_unique<Voice>(std::move(clip), 0), std::clamp(scale, 0.0f, 5.0f)});
}

// Affects the voices that exist now; a sound started later is not paused.
void AudioSource::Pause()
{
    if (m_voice)
        m_voice->Pause();
    for (const OneShot& shot : m_oneShots)
        shot.voice->Pause();
}

void AudioSource::Resume()
{
    if (m_voice)
        m_voice->Resume();
    for (const OneShot& shot : m_oneShots)
        shot.voice->Resume();
}

void AudioSource::Stop()
{
    m_voice.reset();
    m_oneShots.clear();
}

void AudioSource::OnCreate()
{
    // A group that was set directly takes precedence over the names from content.
    if (group || !mixer)
        return;
    std::vector<Ref<MixerGroup>> found = mixer->Find(mixerGroup);
    // Find lists parents before children, so the first hit is the named group itself, or the
    // master for an empty name.
    if (!found.empty())
        group = found.front();
    else
        Log::Warning("The mixer " + mixer->name() + " has no group \"" + mixerGroup + '"');
}

void AudioSource::OnEnable()
{
    s_enabled.push_back(this);
    if (playOnActivation)
        Play();
}

void AudioSource::OnDisable()
{
    std::erase(s_enabled, this);
    Stop();
}

SpatialSound AudioSource::Heard() const
{
    float blend = std::clamp(spatialBlend, 0.0f, 1.0f);
    SpatialSound heard{.gain = volume * (group ? group->gain() : 1), .inSpace = blend > 0};
    AudioListener* listener = AudioListener::current();
    // Without a listener there is no distance, and the sound keeps its full gain.
    if (!heard.inSpace || !listener)
        return heard;

    Vector3 away = transform()->position() - listener->transform()->position();
    float distance = glm::length(away);
    // The direction is turned into the listener's own space. At distance 0 there is none, and the
    // test avoids a division by zero.
    if (distance > 0)
        heard.direction = glm::inverse(listener->transform()->rotation()) * (away / distance);
    heard.spread = 1 - blend;

    float fade = 1;
    // With a minimum of 1 and a maximum of 500, distance 4 gives 0.25. Beyond 500 the fade stays
    // at 0.002 and does not reach silence. The outer `max` keeps it at 1 or less when the maximum
    // is below the minimum.
    if (distance > minDistance && rollOff == RollOff::Logarithmic)
        fade = minDistance / std::max(minDistance, std::min(distance, maxDistance));
    else if (distance > minDistance)
        fade = distance < maxDistance ? (maxDistance - distance) / (maxDistance - minDistance) : 0;
    // The blend moves between no fade and full fade: a fade of 0.25 at a blend of 0.5 gives 0.625.
    heard.gain *= 1 + (fade - 1) * blend;
    return heard;
}

float AudioSource::gain() const
{
    return Heard().gain;
}

void AudioSource::Advance(double seconds)
{
    if (m_voice)
        m_voice->Advance(seconds);
    // Checked after the step, so a sound that ends in it is gone at once and no longer counts as
    // playing.
    if (m_voice && m_voice->hasEnded())
        m_voice.reset();
    for (const OneShot& shot : m_oneShots)
        shot.voice->Advance(seconds);
    std::erase_if(m_oneShots, [](const OneShot& shot) { return shot.voice->hasEnded(); });
}

void AudioSource::Hear()
{
    if (!m_voice && m_oneShots.empty())
        return;
    SpatialSound heard = Heard();
    if (m_voice)
        m_voice->Hear(heard, loop);
    // One-shots share position and fade with the main voice but have their own scale, and `loop`
    // is not passed to them.
    for (const OneShot& shot : m_oneShots)
    {
        SpatialSound scaled = heard;
        scaled.gain *= shot.scale;
        shot.voice->Hear(scaled);
    }
}

std::vector<Ref<AudioSource>> AudioSource::AllPlaying()
{
    std::vector<Ref<AudioSource>> playing;
    std::ranges::copy_if(s_enabled, std::back_inserter(playing), &AudioSource::playing);
    return playing;
}

void AudioSource::FeedAll()
{
    // The list holds plain pointers that OnEnable and OnDisable change, so no source may be
    // switched on or off inside these loops.
    for (AudioSource* source : s_enabled)
    {
        if (source->m_voice)
            source->m_voice->Feed();
        for (const OneShot& shot : source->m_oneShots)
            shot.voice->Feed();
    }
}

void AudioSource::AdvanceAll(double seconds)
{
    for (AudioSource* source : s_enabled)
        source->Advance(seconds);
}

void AudioSource::HearAll()
{
    for (AudioSource* source : s_enabled)
        source->Hear();
}

#pragma once

#include "engine/media/SoundFile.h"
#include "engine/objects/Object.h"

#include <span>

class SoundBuffer;
class WebRequest;

/// A sound in memory, as it was loaded, recorded or made by code.
class AudioClip : public Asset
{
    REGISTERED(AudioClip)

public:
    AudioClip() = default;
    AudioClip(std::string name, SoundSamples sound);
    /// Silence. Throws when a number makes no sense.
    AudioClip(std::string name, int frames, int channels, int rate);
    /// Decodes what a request brought; none, with a warning, when that is no sound.
    static Ref<AudioClip> Of(const WebRequest& request);

    int frames() const { return int(m_sound.samples.size()) / m_sound.channels; } ///< of each channel
    int channels() const { return m_sound.channels; }
    int rate() const { return m_sound.rate; }
    float length() const { return float(frames()) / float(rate()); } ///< in seconds

    std::span<const float> samples() const { return m_sound.samples; }
    /// From a frame on; past the end there is nothing to copy. Both give the number of samples copied.
    int Read(std::span<float> into, int fromFrame) const;
    /// Heard from the next start on.
    int Write(std::span<const float> samples, int fromFrame);

    /// What the mixer plays. Only a sound of one channel has a place in space.
    std::shared_ptr<SoundBuffer> Buffer(bool inSpace) const;

private:
    std::span<const float> From(int frame) const;
    std::vector<float> MixedDown() const;

    SoundSamples m_sound;
    mutable std::shared_ptr<SoundBuffer> m_flat;
    mutable std::shared_ptr<SoundBuffer> m_inSpace;
};

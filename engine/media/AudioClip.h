#pragma once

#include "engine/media/SoundFile.h"
#include "engine/objects/Object.h"

class SoundBuffer;
class SoundStream;
class WebRequest;

/// Sound that was loaded, recorded or made by code. A long one from a file stays encoded until its samples
/// are requested, and is decoded while it plays.
class AudioClip : public Asset
{
    REGISTERED(AudioClip)

public:
    AudioClip() = default;
    AudioClip(std::string name, SoundSamples sound);
    /// Clip from a sound file; `bytes` is the content that `file` reads.
    AudioClip(std::string name, std::shared_ptr<const std::string> bytes, const SoundFile& file);
    /// Silence. Throws for invalid values.
    AudioClip(std::string name, int frames, int channels, int rate);
    /// Decodes the reply of a request; null, with a warning, when it is not a sound.
    static Ref<AudioClip> Of(const WebRequest& request);

    int frames() const; ///< per channel
    int channels() const { return m_sound.channels; }
    int rate() const { return m_sound.rate; }
    float length() const { return float(frames()) / float(rate()); } ///< in seconds

    std::span<const float> samples() const;
    /// Copies samples from a frame on and returns their number, 0 past the end. `Write` does the reverse.
    int Read(std::span<float> into, int fromFrame) const;
    /// Audible from the next start on.
    int Write(std::span<const float> samples, int fromFrame);

    /// Decoded samples for the mixer.
    std::shared_ptr<SoundBuffer> Buffer(bool inSpace) const;
    /// Decoder for a clip that is still encoded; null for any other.
    std::unique_ptr<SoundStream> Stream() const;

private:
    void Decode() const;
    std::span<const float> From(int frame) const;

    mutable SoundSamples m_sound;
    mutable std::shared_ptr<const std::string> m_file; ///< null once it is decoded
    int m_framesInFile = 0;
    mutable std::array<std::shared_ptr<SoundBuffer>, 2> m_buffers; ///< for plain and for spatial playback
};

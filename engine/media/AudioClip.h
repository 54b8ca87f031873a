#pragma once

#include "engine/media/SoundFile.h"
#include "engine/objects/Object.h"

class SoundBuffer;
class SoundStream;
class WebRequest;

/// A sound, as it was loaded, recorded or made by code. A long one out of a file stays encoded until someone asks
/// for its samples, and is decoded as it plays.
class AudioClip : public Asset
{
    REGISTERED(AudioClip)

public:
    AudioClip() = default;
    AudioClip(std::string name, SoundSamples sound);
    /// Of a file that holds a sound; the bytes are those that it reads.
    AudioClip(std::string name, std::shared_ptr<const std::string> bytes, const SoundFile& file);
    /// Silence. Throws when a number makes no sense.
    AudioClip(std::string name, int frames, int channels, int rate);
    /// Decodes what a request brought; none, with a warning, when that is no sound.
    static Ref<AudioClip> Of(const WebRequest& request);

    int frames() const; ///< of each channel
    int channels() const { return m_sound.channels; }
    int rate() const { return m_sound.rate; }
    float length() const { return float(frames()) / float(rate()); } ///< in seconds

    std::span<const float> samples() const;
    /// From a frame on; past the end there is nothing to copy. Both give the number of samples copied.
    int Read(std::span<float> into, int fromFrame) const;
    /// Heard from the next start on.
    int Write(std::span<const float> samples, int fromFrame);

    /// What the mixer plays.
    std::shared_ptr<SoundBuffer> Buffer(bool inSpace) const;
    /// The same in pieces, for one that is still encoded; none for any other.
    std::unique_ptr<SoundStream> Stream() const;

private:
    void Decode() const;
    std::span<const float> From(int frame) const;

    mutable SoundSamples m_sound;
    mutable std::shared_ptr<const std::string> m_file; ///< none once it is decoded
    int m_framesInFile = 0;
    mutable std::array<std::shared_ptr<SoundBuffer>, 2> m_buffers; ///< flat, and for a place in space
};

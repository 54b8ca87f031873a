/*
 * Turns decoded samples into a buffer of the sound library, after mixing them to one channel for
 * spatial sound or to two for the rest. Without an output the object still knows its length, and
 * its id stays 0.
 */
#include "engine/media/SoundBuffer.h"

#include "engine/media/Sound.h"
#include "engine/media/SoundFile.h"
#include "engine/objects/Log.h"

#include <AL/al.h>
#include <AL/alext.h>

SoundBuffer::SoundBuffer(std::span<const float> samples, int channels, int rate)
    : m_channels(channels)
    , m_length(double(samples.size()) / channels / rate)
{
    if (!Sound::Open())
        return;
    // Clears an older error, so that the check below speaks of this buffer alone.
    alGetError();
    alGenBuffers(1, &m_id);
    alBufferData(m_id, channels == 1 ? AL_FORMAT_MONO_FLOAT32 : AL_FORMAT_STEREO_FLOAT32, samples.data(),
                 ALsizei(samples.size_bytes()), rate);
    if (ALenum error = alGetError())
        Log::Error(std::string("The sound library refuses a sound: ") + alGetString(error));
}

SoundBuffer::~SoundBuffer()
{
    if (m_id)
        alDeleteBuffers(1, &m_id);
}

std::shared_ptr<SoundBuffer> SoundBuffer::Of(const SoundSamples& sound, bool inSpace)
{
    const auto from = std::size_t(sound.channels), to = std::size_t(inSpace ? 1 : 2);
    if (from == to)
        return std::make_shared<SoundBuffer>(sound.samples, sound.channels, sound.rate);
    std::vector<float> mixed(sound.samples.size() / from * to);
    for (std::size_t i = 0; i < mixed.size(); i += to)
    {
        // Each output channel gets the average of the input channels: 0.2 and 0.6 become 0.4. A
        // plain sum could leave the range from -1 to 1.
        float sum = 0;
        for (std::size_t channel = 0; channel < from; ++channel)
            sum += sound.samples[i / to * from + channel];
        std::fill_n(mixed.begin() + std::ptrdiff_t(i), to, sum / float(from));
    }
    return std::make_shared<SoundBuffer>(mixed, int(to), sound.rate);
}

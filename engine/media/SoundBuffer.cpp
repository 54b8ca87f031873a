#include "engine/media/SoundBuffer.h"

#include "engine/media/Sound.h"
#include "engine/objects/Log.h"

#include <AL/al.h>
#include <AL/alext.h>

SoundBuffer::SoundBuffer(std::span<const float> samples, int channels, int rate) : m_channels(channels)
{
    if (!Sound::Open())
        return;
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

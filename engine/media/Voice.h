#pragma once

#include "engine/objects/Math.h"

class AudioClip;
class SoundBuffer;

/// How a sound is heard from where the listener is.
struct Hearing
{
    float gain = 1;
    bool inSpace = false;
    Vector3 direction{0}; ///< as the listener sees it, of length 1 or 0
    float spread = 0;     ///< from 0, a point, to 1, all around
};

/// One sound on its way to the listener: a clip that plays once or over and over, or pieces that are added while
/// it plays. It is heard from its first `Hear` on.
class Voice
{
public:
    Voice(Ref<AudioClip> clip, double delay);
    Voice();
    ~Voice();
    Voice(const Voice&) = delete;

    void Hear(const Hearing& hearing, bool loop = false);
    void Add(std::shared_ptr<SoundBuffer> piece);
    void Pause();
    void Resume();

    /// For the frame: counts the delay down and notes the end.
    void Advance(double seconds);
    bool isPaused() const { return m_isPaused; }
    bool hasEnded() const { return m_hasEnded; }

private:
    void Attach(bool inSpace);

    unsigned m_id = 0;
    Ref<AudioClip> m_clip;
    std::shared_ptr<SoundBuffer> m_buffer;
    std::deque<std::shared_ptr<SoundBuffer>> m_pieces;
    double m_delay = 0;
    bool m_isPaused = false;
    bool m_hasBegun = false;
    bool m_hasEnded = false;
};

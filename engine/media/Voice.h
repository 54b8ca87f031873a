#pragma once

#include "engine/objects/Math.h"

class AudioClip;
class SoundBuffer;
class SoundStream;

/// How a sound is heard from where the listener is.
struct SpatialSound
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

    void Hear(const SpatialSound& hearing, bool loop = false);
    void Add(std::shared_ptr<SoundBuffer> piece);
    /// Brings the pieces back to this moment of theirs when they have strayed from it: waits, or leaves some out.
    void KeepTo(double seconds, double slack);
    void Pause();
    void Resume();

    /// Gives the sound library enough of a long clip for the next moments.
    void Feed();
    /// For the frame: counts the delay down and notes the end.
    void Advance(double seconds);
    bool isPaused() const { return m_isPaused; }
    bool hasEnded() const { return m_hasEnded; }

private:
    void Attach();
    void DropPlayed();

    unsigned m_id = 0;
    const bool m_isClip;
    Ref<AudioClip> m_clip; ///< one that is unloaded is heard to its end
    std::shared_ptr<SoundBuffer> m_buffer;
    std::unique_ptr<SoundStream> m_stream; ///< of a long clip
    std::deque<std::shared_ptr<SoundBuffer>> m_pieces;
    double m_dropped = 0; ///< seconds of the pieces that are gone
    double m_ahead = 0;   ///< smoothed: a device plays in small portions
    double m_delay = 0;
    bool m_inSpace = false; ///< a long clip stays as it began
    bool m_loop = false;
    bool m_isPaused = false;
    bool m_isWaiting = false; ///< for what it belongs to
    bool m_hasBegun = false;
    bool m_hasEnded = false;
};

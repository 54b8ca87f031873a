#pragma once

#include "engine/objects/Math.h"

class AudioClip;
class SoundBuffer;
class SoundStream;

/// Spatial sound: gain, direction and spread of a sound for the listener.
struct SpatialSound
{
    float gain = 1;
    bool inSpace = false;
    Vector3 direction{0}; ///< in the listener's space, of length 1 or 0
    float spread = 0;     ///< from 0, a point, to 1, all directions
};

/// Playing sound: a clip that plays once or in a loop, or buffers that are added while
/// it plays. Audible from the first `Hear` on.
class Voice
{
public:
    Voice(Ref<AudioClip> clip, double delay);
    Voice();
    ~Voice();
    Voice(const Voice&) = delete;

    void Hear(const SpatialSound& heard, bool loop = false);
    void Add(std::shared_ptr<SoundBuffer> piece);
    /// Synchronises added buffers with a time when they are off by more than `slack`: waits, or skips some.
    void KeepTo(double seconds, double slack);
    void Pause();
    void Resume();

    /// Sends the next part of a long clip to the sound library.
    void Feed();
    /// Called once a frame: counts the delay down and detects the end.
    void Advance(double seconds);
    /// Called once a frame: frees what ended voices have used, once it is silent.
    static void AdvanceFading(double seconds);
    bool isPaused() const { return m_isPaused; }
    bool hasEnded() const { return m_hasEnded; }

private:
    void Start();
    void Leave();
    double Position() const;
    void Queue(const SoundBuffer& piece);
    void Attach();
    void Place();
    void DropPlayed();
    bool isReady() const;

    unsigned m_id = 0; ///< source of the sound library; 0 while it is silent
    SpatialSound m_heard;
    const bool m_isClip;
    Ref<AudioClip> m_clip; ///< plays to its end even when it is unloaded
    std::shared_ptr<SoundBuffer> m_buffer;
    std::unique_ptr<SoundStream> m_stream; ///< decoder of a long clip
    std::deque<std::shared_ptr<SoundBuffer>> m_pieces;
    double m_position = 0; ///< where the next source begins, in seconds of the buffers above
    double m_dropped = 0;  ///< seconds of buffers already removed
    double m_ahead = 0;    ///< smoothed: devices play in small portions
    double m_delay = 0;
    bool m_inSpace = false; ///< a long clip keeps its mode
    bool m_loop = false;
    bool m_isPaused = false;
    bool m_isWaiting = false; ///< for the time that it is to keep to
    bool m_hasBegun = false;
    bool m_hasEnded = false;
};

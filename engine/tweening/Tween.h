#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Curve.h"
#include "engine/tweening/Ease.h"
#include "engine/tweening/TweenKeys.h"

class Tweens;
class TweenSequence;

enum class LoopType : std::int32_t
{
    Restart,    ///< each loop starts at the start value
    Yoyo,       ///< back and forth
    Incremental ///< each loop continues from the end of the last one
};

/// Which property of its object a tween animates, so that another animation of the same one can end it alone.
enum class TweenedProperty : std::uint8_t
{
    Other,
    Position,
    Rotation,
    Scale,
    Size,
    Color, ///< or alpha
    Text
};

/// Animation of a value that runs by itself, and its handle. Its first step comes in the frame after the
/// one that started it, so the fields can be set until then. After its end, changes have no effect.
class Tween : public Counted
{
    REGISTERED(Tween)

public:
    float duration = 0;      ///< of one loop, in seconds
    float delay = 0;         ///< before the first loop, in seconds; the start value is read after it
    Ease ease = Ease::Unset; ///< out-quadratic when unset
    Curve curve;             ///< replaces the ease when it has keys: progress from 0 to 1 over the duration
    int loops = 1;           ///< -1 for endless loops
    LoopType loopType = LoopType::Restart;
    bool unscaled = false; ///< ignores the time scale and pauses of the game
    bool paused = false;
    TweenedProperty property = TweenedProperty::Other;

    Action<> onStart;  ///< after the delay
    Action<> onUpdate; ///< after each new value
    Action<> onLoop;   ///< at the end of each loop
    Action<> onComplete;

    /// Object with which the tween ends and by which `Tweens::Kill` finds it: by default what it animates.
    Counted* key() const { return m_key; }
    void setKey(Counted* key);

    bool running() const { return !m_over; }
    /// Stops at the current value, without callbacks.
    void Kill();
    /// Jumps to the end, with callbacks. An endless tween is just killed.
    void Complete();

    Tween();
    ~Tween() override;

protected:
    /// Reads the start value. `again` when a sequence continues from the end of its last loop.
    virtual void Begin(bool /*again*/) {}
    /// Writes the value for that progress, which exceeds 0 to 1 for some curves and loops.
    virtual void Write(double /*way*/) {}
    /// Seconds of one loop.
    virtual double length() const { return duration; }
    /// Shows a moment of a loop.
    virtual void Show(int loop, double seconds);
    /// Restores the start value, if it has changed.
    virtual void Rewind();
    /// Releases the callbacks.
    virtual void End();

    /// Tolerance for single-precision durations: 0.2f is a little more than ten frames of 0.02.
    static constexpr double c_hair = 1e-5;

    Weak<Counted> m_owner; ///< owner of the animated value

private:
    friend class Tweens;
    friend class TweenSequence;

    double totalLength() const;
    bool isLost() const { return m_key.isGone() || m_owner.isGone(); }
    double WayAt(int loop, double share) const;
    void Step();
    void PlayTo(double time);
    void PlayBackTo(double time);
    bool Started();
    bool Place(int loop, double seconds);
    void Finish();

    Weak<Counted> m_key;
    TweenKeys::Places m_places;     ///< in the index, for the key and its object
    std::int64_t m_number = 0;      ///< start order
    Weak<TweenSequence> m_sequence; ///< the sequence that has it as a step
    double m_time = 0;              ///< since the start
    std::int64_t m_frame;           ///< frame of the start
    int m_loop = 0;
    bool m_begun = false;
    bool m_goesOn = false;
    bool m_isCompleting = false;
    bool m_over = false;
};

ENUMERATION(LoopType)

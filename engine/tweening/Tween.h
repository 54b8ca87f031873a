#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Curve.h"
#include "engine/tweening/Ease.h"
#include "engine/tweening/TweenKeys.h"

class Tweens;
class TweenSequence;

enum class LoopType : std::int32_t
{
    Restart,    ///< each loop begins where the first one did
    Yoyo,       ///< there and back
    Incremental ///< each loop goes on from where the last one ended
};

/// A change over time that runs by itself, and the handle to it. Its first step comes in the frame after the
/// one that started it, so the fields can be set until then. Once it is over, nothing done to it matters.
class Tween : public Counted
{
    REGISTERED(Tween)

public:
    float duration = 0;      ///< seconds of one loop
    float delay = 0;         ///< before the first one; the start value is read after it
    Ease ease = Ease::Unset; ///< out-quadratic unless set
    Curve
        curve; ///< replaces the ease when it has keys: its time range is the duration, its value the share of the way
    int loops = 1; ///< -1 for no end
    LoopType loopType = LoopType::Restart;
    bool unscaled = false; ///< runs on although the game's time stands still
    bool paused = false;

    Action<> onStart;  ///< once the delay is over
    Action<> onUpdate; ///< after each new value
    Action<> onLoop;   ///< at the end of each loop
    Action<> onComplete;

    /// Ends it when destroyed, and lets `Tweens::Kill` find it. The component that it moves, unless set.
    Counted* key() const { return m_key; }
    void setKey(Counted* key);

    bool running() const { return !m_over; }
    /// Stops where it is and calls nothing.
    void Kill();
    /// Jumps to the end, with update and completion. One without end is just killed.
    void Complete();

    Tween();
    ~Tween() override;

protected:
    /// Reads the start value. `again` when a sequence goes on from where its last loop ended.
    virtual void Begin(bool /*again*/) {}
    /// Writes the value at that share of the way; beyond 0 to 1 where the ease or the loops go there.
    virtual void Write(double /*way*/) {}
    /// Seconds of one loop.
    virtual double length() const { return duration; }
    /// Goes to a moment of a loop.
    virtual void Show(int loop, double seconds);
    /// Back to the start value, if it ever left it.
    virtual void Rewind();
    /// Lets go of all that its callbacks hold.
    virtual void End();

    /// Durations are single-precision: 0.2f is a little more than ten frames of 0.02.
    static constexpr double c_hair = 1e-5;

    Weak<Counted> m_owner; ///< whose value it moves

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
    TweenKeys::Places m_places;     ///< of the key and its object
    std::int64_t m_number = 0;      ///< counts those that were started
    Weak<TweenSequence> m_sequence; ///< whose step it is
    double m_time = 0;              ///< since it was started
    std::int64_t m_frame;           ///< in which it was started
    int m_loop = 0;
    bool m_begun = false;
    bool m_goesOn = false;
    bool m_over = false;
};

ENUMERATION(LoopType)

#pragma once

#include "engine/objects/Type.h"

#include <coroutine>
#include <exception>

class Component;

/// Something that takes several frames: a load, a request, another routine.
class Waitable : public Counted
{
    REGISTERED(Waitable)

public:
    /// Does the step that is due, if any, and tells whether there is more to come.
    virtual bool Advance() = 0;
};

/// What a routine waits for. Each costs at least one frame.
struct Wait
{
    enum Until : std::uint8_t
    {
        Frame,
        Time,
        FrameEnd,
        Done
    };

    Until until = Frame;
    double seconds = 0;
    Ref<Waitable> operation;

    REGISTERED_VALUE(Wait)
};

inline Wait NextFrame()
{
    return {};
}
/// Game seconds.
inline Wait Seconds(double seconds)
{
    return {Wait::Time, seconds};
}
inline Wait EndOfFrame()
{
    return {Wait::FrameEnd};
}

/// Coroutine that runs over several frames. In C++ it returns Ref<Routine>:
///
///     Ref<Routine> XBlink::Blink(int times)
///     {
///         while (times-- > 0)
///             co_await Seconds(0.5);
///     }
///
/// A call creates it suspended; `Component::StartRoutine` runs it. Pass arguments by value, and use no lambda
/// with captures: both would be gone after the first wait. A plain object whose member it is stays alive
/// meanwhile; with a component it ends, whichever component runs it.
class Routine : public Waitable
{
    REGISTERED(Routine)

public:
    bool started() const { return m_state != State::Made; }
    bool done() const { return m_state == State::Ended; }
    /// Stops it together with nested coroutines. May be called from inside. Coroutines that wait for it never
    /// continue.
    void Stop();

    /// Name for `StopRoutine`.
    std::string name;

    bool Advance() override { return !done(); }

protected:
    /// Runs up to the next wait; false when it has ended. Errors leave as exceptions.
    virtual bool Resume() = 0;
    /// Whether the component whose member it is has ended, although another one runs it.
    virtual bool hasLostOwner() const { return false; }
    /// Frees the resources of a stopped coroutine. Never called while it runs.
    virtual void Unwind() = 0;

    /// Called by `Resume` to set what the next step waits for.
    void WaitFor(Wait wait);
    /// Starts a nested coroutine if necessary. False when it has ended, so that the caller can continue.
    bool WaitFor(const Ref<Routine>& nested);

private:
    friend class Scheduler;
    friend class RoutinePromise;

    enum class State : std::uint8_t
    {
        Made,
        Waiting,
        Running,
        Ended
    };

    void Begin(Component* host);
    void Step();
    void End();
    /// Stops it together with nested coroutines; those that wait for it continue.
    void EndWithOwner();

    Ref<Component> m_host;
    std::vector<Weak<Routine>> m_waiters; ///< continue in the step in which this one ends
    Ref<Routine> m_nested;                ///< started by waiting for it
    Wait m_wait;
    double m_due = 0;
    std::int64_t m_waitingSince = 0; ///< frame, or end-of-frame pass
    State m_state = State::Made;
    bool m_stopped = false;
};

class RoutinePromise
{
public:
    template <class... A>
    explicit RoutinePromise(A&... arguments)
    {
        // The first argument of a member function is its object.
        if constexpr (sizeof...(A) > 0)
            Keep(std::get<0>(std::tie(arguments...)));
    }

    Ref<Routine> get_return_object();
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { m_error = std::current_exception(); }

    auto await_transform(Wait wait)
    {
        m_routine->WaitFor(std::move(wait));
        return std::suspend_always();
    }
    template <class T>
    auto await_transform(const Ref<T>& operation)
    {
        struct Maybe
        {
            bool ready;
            bool await_ready() const { return ready; }
            void await_suspend(std::coroutine_handle<>) const {}
            void await_resume() const {}
        };
        if constexpr (std::is_base_of_v<Routine, T>)
            return Maybe{!m_routine->WaitFor(Ref<Routine>(operation))};
        else
        {
            m_routine->WaitFor(Wait{Wait::Done, 0, operation});
            return Maybe{false};
        }
    }

private:
    friend class CoroutineRoutine;

    template <class T>
    void Keep(T& first)
    {
        if constexpr (std::is_base_of_v<Counted, T>)
            m_self = Ref<Counted>(&first);
    }

    Routine* m_routine = nullptr;
    Ref<Counted> m_self;
    std::exception_ptr m_error;
};

template <class... A>
struct std::coroutine_traits<Ref<Routine>, A...>
{
    using promise_type = RoutinePromise;
};

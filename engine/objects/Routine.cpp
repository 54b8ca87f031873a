/*
 * Runs coroutines piece by piece over many frames, along with delayed calls made by operation
 * name. Begin puts a routine on a shared list and runs its first step; RunFrame and RunFrameEnd
 * later step those whose wait is over. A step resumes the body until its next co_await, which
 * reports through the promise to WaitFor what must happen first. A routine that ends steps its
 * waiters directly, without going through the scheduler. The lists are shared by all of this
 * without locks, and steps may append to them while they are being walked.
 */
#include "engine/objects/Routine.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Invoke.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"
#include "engine/objects/Scheduler.h"

REGISTER(Waitable, Counted)
{
    c.Operation<&Waitable::Advance>("Advance");
}

REGISTER(Wait)
{
    c.Operation<&NextFrame>("NextFrame");
    c.Operation<&Seconds>("Seconds");
    c.Operation<&EndOfFrame>("EndOfFrame");
}

REGISTER(Routine, Waitable)
{
    c.Field<&Routine::name>("name", Marks::ReadWrite);
    c.Property<&Routine::started>("started");
    c.Property<&Routine::done>("done");
    c.Operation<&Routine::Stop>("Stop");
}

/// A routine written as a C++ coroutine.
class CoroutineRoutine final : public Routine
{
public:
    explicit CoroutineRoutine(RoutinePromise& promise)
        : m_coroutine(std::coroutine_handle<RoutinePromise>::from_promise(promise))
    {
        // co_await reaches the routine through this pointer. The body cannot run before it is set,
        // as the coroutine starts suspended.
        promise.m_routine = this;
    }
    ~CoroutineRoutine() override { Unwind(); }

protected:
    bool Resume() override
    {
        m_coroutine.resume();
        // The body's exception was stored in the promise, which can still be read because the
        // coroutine also suspends at its end.
        if (std::exception_ptr error = std::exchange(m_coroutine.promise().m_error, nullptr))
            std::rethrow_exception(error);
        return !m_coroutine.done();
    }
    bool hasLostOwner() const override
    {
        const Ref<Counted>& self = m_coroutine.promise().m_self;
        // A handle without a live object means the owner has ended. A coroutine without a counted
        // owner has no handle and never counts as lost.
        return self.handle() && !self;
    }
    void Unwind() override
    {
        // The handle is cleared first, so a second call, such as the destructor's after End,
        // destroys nothing twice.
        if (auto coroutine = std::exchange(m_coroutine, nullptr))
            coroutine.destroy();
    }

private:
    std::coroutine_handle<RoutinePromise> m_coroutine;
};

Ref<Routine> RoutinePromise::get_return_object()
{
    return New<CoroutineRoutine>(*this);
}

namespace
{
std::vector<Ref<Routine>> s_routines;
std::vector<Scheduler::Call> s_calls;
// Counts end-of-frame passes. FrameEnd waits are measured against this, not against the frame
// number.
std::int64_t s_endPasses = 0;
std::vector<Weak<Routine>> s_endWaiters; ///< since the last pass; some may have gone on or ended
std::vector<Weak<Routine>> s_watched;
std::string s_watchedError;
} // namespace

void Routine::Begin(Component* host)
{
    m_host = host;
    m_state = State::Waiting;
    Scheduler::Add(this); // first, so that whoever stops the host's routines in this step finds it
    Step();
}

void Routine::Step()
{
    // Routines that begin or wake each other without end would take the whole stack.
    constexpr int c_maxDepth = 100;
    static int s_depth = 0;
    // The 101st step within others resumes nothing: the routine stays Waiting and RunFrame takes
    // it up in a later frame.
    if (s_depth >= c_maxDepth)
        return WaitFor(NextFrame());
    struct Deeper
    {
        Deeper() { ++s_depth; }
        ~Deeper() { --s_depth; }
    } const deeper;
    Ref<Routine> self(this); // it may drop the last reference to itself
    if (hasLostOwner())
        return EndWithOwner();
    m_state = State::Running;
    m_wait = {};
    m_waitingSince = Clock::frameCount();
    // Stays false if Resume throws, so a failed routine ends like a finished one and its waiters
    // go on.
    bool more = false;
    try
    {
        more = Resume();
    }
    catch (const std::exception& error)
    {
        if (s_watchedError.empty() && std::ranges::find(s_watched, self) != s_watched.end())
            s_watchedError = error.what();
        Log::Exception(error);
    }
    // Stop only marks a running routine, since its coroutine cannot be destroyed while it
    // executes. It ends here instead.
    if (more && !m_stopped)
        m_state = State::Waiting;
    else
        End();
}

void Routine::End()
{
    // Set before Unwind, whose destructors may call Stop on this routine again; that then returns
    // at once.
    m_state = State::Ended;
    m_nested = nullptr;
    m_wait = {};
    Unwind();
    // The list is taken out first, as waiters run code of their own. After a Stop nobody is woken.
    for (const Weak<Routine>& waiter : std::exchange(m_waiters, {}))
        if (Ref<Routine> routine = waiter.Lock(); routine && routine->m_state == State::Waiting && !m_stopped)
            routine->Step();
}

// Unlike Stop, this leaves m_stopped unset on the routine itself, so End wakes those waiting for
// it.
void Routine::EndWithOwner()
{
    if (const Ref<Routine> nested = std::move(m_nested))
        nested->Stop();
    End();
}

void Routine::Stop()
{
    if (m_stopped || done())
        return;
    // The innermost ends first. There may be too many for calls within each other, so each holds the one around it meanwhile.
    Ref<Routine> one(this), outer;
    // Turns the chain round through m_nested. If A started B and B started C, then C ends up
    // holding B and B holding A, and the next loop ends C, B, A.
    while (one && !one->m_stopped && !one->done())
    {
        one->m_stopped = true;
        Ref<Routine> nested = std::exchange(one->m_nested, outer);
        outer = std::exchange(one, nested);
    }
    while (outer)
    {
        one = std::exchange(outer, std::move(outer->m_nested));
        if (one->m_state != State::Running) // else it ends when it comes back
            one->End();
    }
}

void Routine::WaitFor(Wait wait)
{
    m_wait = std::move(wait);
    m_waitingSince = Clock::frameCount();
    if (m_wait.until == Wait::FrameEnd)
    {
        // RunFrameEnd raises the count before comparing. A wait set after pass 4 holds 4 and goes
        // on in pass 5; one set during pass 5 holds 5 and stays until pass 6.
        m_waitingSince = s_endPasses;
        s_endWaiters.emplace_back(this);
    }
    m_due = Clock::gameTime() + m_wait.seconds;
}

// False makes the co_await ready, so the caller's body runs on without suspending.
bool Routine::WaitFor(const Ref<Routine>& nested)
{
    if (m_stopped) // in this step: it begins nothing new and ends here
        return WaitFor(NextFrame()), true;
    if (!nested || nested->done())
        return WaitFor(NextFrame()), true;
    m_wait = {Wait::Done, 0, nested};
    // Only a routine begun here becomes m_nested and is stopped along with this one. One already
    // started is merely waited for.
    if (nested->m_state == State::Made)
    {
        m_nested = nested;
        nested->Begin(m_host);
        if (nested->done())
            return false;
    }
    // Added after Begin, so a nested routine that ends in its first step cannot step this one
    // while it is still running.
    nested->m_waiters.emplace_back(this);
    return true;
}

void Scheduler::Add(Ref<Routine> routine)
{
    s_routines.push_back(std::move(routine));
}

void Scheduler::Watch(const std::function<void()>& act)
{
    s_watchedError.clear();
    const std::size_t before = s_routines.size();
    act();
    // With 5 routines before and 7 after, entries 5 and 6 are watched. The min covers a list that
    // act has shortened.
    s_watched.assign(s_routines.begin() + static_cast<std::ptrdiff_t>(std::min(before, s_routines.size())),
                     s_routines.end());
}

const std::string& Scheduler::watchedError()
{
    return s_watchedError;
}

void Scheduler::Add(Call call)
{
    s_calls.push_back(std::move(call));
}

void Scheduler::StopRoutines(const Component& host)
{
    // Goes by index and holds a Ref, because stopping runs destructors that may append to the
    // list.
    for (std::size_t i = 0; i < s_routines.size(); ++i)
        if (Ref<Routine> routine = s_routines[i]; routine->m_host.handle() == host.handle())
            routine->Stop();
}

void Scheduler::StopRoutines(const Component& host, std::string_view name)
{
    for (std::size_t i = 0; i < s_routines.size(); ++i)
        if (Ref<Routine> routine = s_routines[i];
            routine->m_host.handle() == host.handle() && routine->name == name)
            routine->Stop();
}

void Scheduler::CancelCalls(const Component& target, std::string_view operation)
{
    // Entries are emptied, not erased, so the indices RunFrame is using stay valid. It erases them
    // at its end.
    for (Call& call : s_calls)
        if (call.target == &target && (operation.empty() || call.operation == operation))
            call.target = nullptr;
}

bool Scheduler::HasCall(const Component& target, std::string_view operation)
{
    return std::any_of(s_calls.begin(), s_calls.end(),
                       [&](const Call& call)
                       { return call.target == &target && call.operation == operation; });
}

void Scheduler::RunFrame()
{
    std::int64_t frame = Clock::frameCount();
    // Routines begun during the loop lie beyond this count and are left for the next frame.
    std::size_t count = s_routines.size();
    for (std::size_t i = 0; i < count; ++i)
    {
        Ref<Routine> routine = s_routines[i];
        // Skips those already stepped in this frame, such as a waiter woken by another routine.
        if (routine->m_state != Routine::State::Waiting || routine->m_waitingSince >= frame)
            continue;
        // Checked before the wait itself, so a long Time wait does not delay the end.
        if (routine->hasLostOwner())
        {
            routine->EndWithOwner();
            continue;
        }
        Wait& wait = routine->m_wait;
        if (wait.until == Wait::FrameEnd || (wait.until == Wait::Time && !Clock::HasCome(routine->m_due)))
            continue;
        if (wait.until == Wait::Done)
        {
            // Another routine wakes its waiter by itself.
            Ref<Waitable> operation = wait.operation;
            if (dynamic_cast<Routine*>(operation.get()))
                continue;
            try
            {
                if (operation && operation->Advance())
                    continue;
            }
            catch (const std::exception& error)
            {
                Log::Exception(error);
            }
        }
        // Advance may have stopped the routine meanwhile.
        if (routine->m_state == Routine::State::Waiting)
            routine->Step();
    }
    std::erase_if(s_routines, [](const Ref<Routine>& routine) { return routine->done(); });

    for (std::size_t i = 0, calls = s_calls.size(); i < calls; ++i)
    {
        double now = s_calls[i].unscaled ? Clock::unscaledTime() : Clock::gameTime();
        if (!s_calls[i].target || !Clock::HasCome(s_calls[i].due, now))
            continue;
        Ref<Component> target = s_calls[i].target;
        // Rescheduled before the call, so the operation can cancel it. Due at 10 with interval
        // 0.5, it is next due at 10.5 if now is 10.1, but at 12 if now is 12: missed turns are not
        // made up one by one.
        if (s_calls[i].interval > 0)
            s_calls[i].due = std::max(s_calls[i].due + s_calls[i].interval, now);
        else
            s_calls[i].target = nullptr;
        Log::Guard(
            [&]
            {
                const std::string operation = s_calls[i].operation; // the list may change meanwhile
                if (!InvokeByName(*target, operation))
                    Log::Error("No operation " + operation + " to call on " +
                               std::string(target->classRecord().name()));
            });
    }
    std::erase_if(s_calls, [](const Call& call) { return !call.target; });
}

void Scheduler::RunFrameEnd()
{
    ++s_endPasses;
    s_endWaiters.clear(); // all of them go on now
    std::size_t count = s_routines.size();
    for (std::size_t i = 0; i < count; ++i)
    {
        Ref<Routine> routine = s_routines[i];
        if (routine->m_state == Routine::State::Waiting && routine->m_wait.until == Wait::FrameEnd &&
            routine->m_waitingSince < s_endPasses)
            routine->Step();
    }
}

// Entries may be stale, so each is checked again for still waiting and having a host. For a scene
// object, hosts below it in the hierarchy count too.
bool Scheduler::WaitsForFrameEnd(const Object& object)
{
    return std::ranges::any_of(s_endWaiters,
                               [&](const Weak<Routine>& waiter)
                               {
                                   const Routine* routine = waiter.get();
                                   if (!routine || routine->m_state != Routine::State::Waiting ||
                                       routine->m_wait.until != Wait::FrameEnd || !routine->m_host)
                                       return false;
                                   const Component* host = routine->m_host;
                                   if (host == &object)
                                       return true;
                                   const auto* whole = dynamic_cast<const SceneObject*>(&object);
                                   return whole && host->transform()->IsChildOf(whole->transform());
                               });
}

void Scheduler::Clear()
{
    // Walks a list of its own, since stopping may begin routines; those land in s_routines and are
    // dropped below.
    for (const Ref<Routine>& routine : std::vector(std::move(s_routines)))
        routine->Stop();
    s_routines.clear();
    s_calls.clear();
    s_watched.clear();
    s_watchedError.clear();
}

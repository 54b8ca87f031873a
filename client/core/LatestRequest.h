#pragma once

#include "client/core/TimerManager.h"

/// Runs only the latest request: a new `Run`, `Drop` or the owner's end stops the coroutine before it, with all
/// nested ones, so that it has no further effect and calls nothing back. It runs on while the owner is hidden.
///
///     LatestRequest m_clip;
///     m_clip.Run(LoadClip(path, slot)); // a member routine that loads, places and calls back
class LatestRequest
{
public:
    LatestRequest() = default;
    /// A copy of the owner has requests of its own.
    LatestRequest(const LatestRequest&) {}
    LatestRequest& operator=(const LatestRequest&)
    {
        Drop();
        return *this;
    }
    ~LatestRequest() { Drop(); }

    void Run(Ref<Routine> routine)
    {
        Drop();
        m_running = routine;
        TimerManager::AddCoroutine(std::move(routine));
    }
    void Drop()
    {
        if (const Ref<Routine> running = std::exchange(m_running, nullptr))
            running->Stop();
    }
    bool isRunning() const { return m_running && !m_running->done(); }

private:
    Ref<Routine> m_running;
};

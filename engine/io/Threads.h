#pragma once

#include <atomic>
#include <chrono>
#include <functional>
#include <memory>
#include <string_view>

/// Thread pool, and the queue of work for the main thread. An error that leaves a job or posted work ends only that
/// one and goes to the error handler.
namespace Threads
{

/// A job on its way. Whoever sees it done also sees all that it wrote.
class Job
{
public:
    bool done() const { return m_done->load(std::memory_order_acquire) != 0; }
    void Wait() const { m_done->wait(0, std::memory_order_acquire); }

private:
    friend Job Run(std::function<void()> work);
    // A whole int: the library may miss the wake-up of smaller ones.
    std::shared_ptr<std::atomic<int>> m_done = std::make_shared<std::atomic<int>>(0);
};

/// Runs the work on a thread of the pool. May be called from any thread; jobs start in order.
Job Run(std::function<void()> work);

/// Waits for all jobs, also those that they start, and ends the pool's threads. The next job starts new ones.
/// Main thread only; the program calls it before it takes down what jobs use.
void Finish();

/// A small number of the calling thread, from 1, which is the main thread.
int Number();

/// Called on the thread of the error; null means the standard error output.
void SetErrorHandler(void (*handler)(std::string_view message));

} // namespace Threads

namespace MainThread
{

bool IsCurrent();

/// Hands work to the main thread, from any thread. It runs in order, never inside this call.
void Post(std::function<void()> work);

/// Runs what was posted before the call; work posted meanwhile waits for the next one. Once a frame.
void RunPosted();

/// Sleeps until something is posted or the time has passed; true if there is something to run.
bool WaitForPost(std::chrono::nanoseconds longest);

/// Forgets what was posted and has not run.
void DropPosted();

} // namespace MainThread

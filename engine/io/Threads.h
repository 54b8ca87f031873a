#pragma once

#include <atomic>
#include <chrono>
#include <functional>
#include <memory>
#include <string_view>

/// Thread pool, and the queue of work for the main thread. An exception ends only the job or posted function
/// that threw it and goes to the error handler.
namespace Threads
{

/// Handle of a job. A thread that sees it done also sees all that the job wrote.
class Job
{
public:
    bool done() const { return m_done->load(std::memory_order_acquire) != 0; }
    void Wait() const { m_done->wait(0, std::memory_order_acquire); }

private:
    friend Job Run(std::function<void()> work);
    // A full int: the library may miss the wake-up of smaller atomics.
    std::shared_ptr<std::atomic<int>> m_done = std::make_shared<std::atomic<int>>(0);
};

/// Queues the work for the thread pool. May be called from any thread; jobs start in order.
Job Run(std::function<void()> work);

/// Waits for all jobs, also those that they start, and ends the pool's threads. The next job starts new
/// threads. Main thread only; the program calls it before it destroys what jobs use.
void Finish();

/// Small id of the calling thread; the main thread has 1.
int Number();

/// Sets the function that gets errors, called on their thread. Null: errors go to the standard error output.
void SetErrorHandler(void (*handler)(std::string_view message));

} // namespace Threads

namespace MainThread
{

bool IsCurrent();

/// Queues work for the main thread, from any thread. It runs in order, never inside this call.
void Post(std::function<void()> work);

/// Runs the work posted before this call; work posted meanwhile waits for the next call. Once a frame.
void RunPosted();

/// Sleeps until work is posted or the time has passed; returns whether there is work.
bool WaitForPost(std::chrono::nanoseconds longest);

/// Discards posted work that has not run.
void DropPosted();

} // namespace MainThread

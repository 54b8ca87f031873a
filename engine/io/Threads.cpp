/*
 * Runs jobs on a pool of worker threads and hands functions to the main thread. Threads::Run
 * queues a job under the pool's mutex and adds a worker when the idle ones cannot take all that
 * waits; Work takes jobs in order and marks them done. MainThread::Post fills a separate mailbox,
 * which RunPosted empties. Both sides run their work through RunGuarded and hold no lock
 * meanwhile, so that work may itself queue more.
 */
#include "engine/io/Threads.h"

#include "engine/io/StartThread.h"

#include <condition_variable>
#include <cstdio>
#include <deque>
#include <exception>
#include <mutex>
#include <new>
#include <string>
#include <system_error>
#include <utility>
#include <vector>

namespace
{

/// Jobs may wait for disks and servers, so there are more threads than cores.
constexpr std::size_t c_maxThreads = 16;

std::atomic<int> s_lastNumber = 0;

// The program's start runs on the main thread, before there is another.
const int s_mainNumber = Threads::Number();

void PrintError(std::string_view message)
{
    std::fprintf(stderr, "Error outside the main loop: %.*s\n", static_cast<int>(message.size()),
                 message.data());
}

std::atomic<void (*)(std::string_view)> s_errorHandler = PrintError;

// An empty function throws too and is reported the same way. The message belongs to the exception,
// so the handler must copy what it wants to keep.
void RunGuarded(const std::function<void()>& work)
{
    try
    {
        work();
    }
    catch (const std::exception& error)
    {
        s_errorHandler.load()(error.what());
    }
    catch (...)
    {
        s_errorHandler.load()("unknown error");
    }
}

struct Task
{
    std::function<void()> work;
    std::shared_ptr<std::atomic<int>> done;
};

struct Pool
{
    std::mutex mutex;
    std::condition_variable wake;
    std::deque<Task> waiting;
    std::vector<std::thread> threads;
    // Workers inside the wait, also those woken that do not hold the mutex yet; their jobs still
    // count as waiting, so the two stay comparable.
    std::size_t idle = 0;
    bool finishing = false;
};

struct Mailbox
{
    std::mutex mutex;
    std::condition_variable wake;
    std::vector<std::function<void()>> posted;
};

// Never destroyed: other threads may still post while the program ends.
Pool& pool()
{
    static Pool& s_pool = *new Pool;
    return s_pool;
}

Mailbox& mailbox()
{
    static Mailbox& s_mailbox = *new Mailbox;
    return s_mailbox;
}

void Work()
{
    Pool& p = pool();
    std::unique_lock lock(p.mutex);
    for (;;)
    {
        p.idle++;
        p.wake.wait(lock, [&] { return !p.waiting.empty() || p.finishing; });
        p.idle--;
        // An empty queue here means finishing, so a worker leaves only after the last queued job
        // is taken.
        if (p.waiting.empty())
            return;
        Task task = std::move(p.waiting.front());
        p.waiting.pop_front();
        lock.unlock();

        RunGuarded(task.work);
        task.work = nullptr; // what it held is released before it counts as done
        task.done->store(1, std::memory_order_release);
        task.done->notify_all();
        lock.lock();
    }
}

void AddThread(Pool& p)
{
    try
    {
        p.threads.push_back(StartThread(&Work));
    }
    catch (const std::exception&)
    {
        // With no worker to take it, the job just queued is removed again and Run throws.
        if (!p.threads.empty())
            return; // the others do it all
        p.waiting.pop_back();
        throw;
    }
}

struct FinishAtExit
{
    ~FinishAtExit() { Threads::Finish(); }
} s_finishAtExit;

} // namespace

// Tries again as long as a new-handler is set, which may free memory, or end the loop by throwing.
std::thread StartThread(const std::function<void()>& work)
{
    while (true)
        try
        {
            return std::thread(work);
        }
        catch (const std::system_error&)
        {
            const std::new_handler findMemory = std::get_new_handler();
            if (!findMemory)
                throw;
            findMemory();
        }
}

namespace Threads
{

Job Run(std::function<void()> work)
{
    Job job;
    Pool& p = pool();
    {
        std::lock_guard lock(p.mutex);
        p.waiting.push_back({std::move(work), job.m_done});
        if (p.waiting.size() > p.idle && p.threads.size() < c_maxThreads)
            AddThread(p);
    }
    p.wake.notify_one();
    return job;
}

void Finish()
{
    Pool& p = pool();
    std::unique_lock lock(p.mutex);
    p.finishing = true;
    while (!p.threads.empty())
    {
        // The lock must be free during join, as workers need it to leave. Running jobs may add
        // workers meanwhile, hence the loop.
        std::vector<std::thread> threads = std::exchange(p.threads, {});
        lock.unlock();
        p.wake.notify_all();
        for (std::thread& thread : threads)
            thread.join();
        lock.lock();
    }
    p.finishing = false;
}

int Number()
{
    thread_local const int s_number = ++s_lastNumber;
    return s_number;
}

void SetErrorHandler(void (*handler)(std::string_view message))
{
    s_errorHandler = handler ? handler : PrintError;
}

} // namespace Threads

namespace MainThread
{

bool IsCurrent()
{
    return Threads::Number() == s_mainNumber;
}

void Post(std::function<void()> work)
{
    Mailbox& m = mailbox();
    {
        std::lock_guard lock(m.mutex);
        m.posted.push_back(std::move(work));
    }
    m.wake.notify_one();
}

void RunPosted()
{
    Mailbox& m = mailbox();
    std::vector<std::function<void()>> posted;
    {
        std::lock_guard lock(m.mutex);
        posted.swap(m.posted);
    }
    for (std::function<void()>& work : posted)
    {
        RunGuarded(work);
        work = nullptr;
    }
}

bool WaitForPost(std::chrono::nanoseconds longest)
{
    Mailbox& m = mailbox();
    std::unique_lock lock(m.mutex);
    return m.wake.wait_for(lock, longest, [&] { return !m.posted.empty(); });
}

void DropPosted()
{
    // Declared before the lock and so destroyed after its release: what the functions hold may
    // call Post when it goes, which would block on the mutex.
    std::vector<std::function<void()>> dropped;
    std::lock_guard lock(mailbox().mutex);
    dropped.swap(mailbox().posted);
}

} // namespace MainThread

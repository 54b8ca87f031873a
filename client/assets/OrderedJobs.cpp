/*
 * Hands each job's work to `Threads` and keeps the jobs in a queue by start. A finished job only
 * marks itself; the main thread then tells the ends from the front and stops at the first job
 * still at work.
 */
#include "client/assets/OrderedJobs.h"

#include "engine/io/Threads.h"
#include "engine/objects/Log.h"

namespace
{
struct Job
{
    std::function<void()> work;
    std::weak_ptr<const std::function<void()>> then;
    std::atomic<bool> isOver = false;
};

std::deque<std::shared_ptr<Job>> s_jobs; ///< those whose end has not been told, in the order of their starts

void TellEnds()
{
    while (!s_jobs.empty() && s_jobs.front()->isOver.load(std::memory_order_acquire))
    {
        // Popped before the call, since `then` may start further jobs and so change the queue.
        const std::shared_ptr<Job> job = s_jobs.front();
        s_jobs.pop_front();
        if (const OrderedJobs::Interest then = job->then.lock())
            Log::Guard(*then);
    }
}
} // namespace

OrderedJobs::Interest OrderedJobs::Run(std::function<void()> work, std::function<void()> then)
{
    auto interest = std::make_shared<const std::function<void()>>(std::move(then));
    auto job = std::make_shared<Job>(std::move(work), interest);
    s_jobs.push_back(job);
    Threads::Run(
        [job]
        {
            Log::Guard(job->work);
            job->isOver.store(true, std::memory_order_release);
            MainThread::Post(TellEnds);
        });
    return interest;
}

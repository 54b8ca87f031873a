/*
 * Starts eight jobs that take their tickets in a known order but finish their work in roughly the
 * reverse one, and checks that each gets past the end of its ticket's scope only after all earlier
 * ones are ready.
 */
#include "client/assets/SequenceTicket.h"

#include "engine/io/Threads.h"

#include <gtest/gtest.h>

using namespace std::chrono_literals;

TEST(SequenceTicketTest, NobodyLeavesBeforeThoseWhoCameFirst)
{
    std::atomic<int> come = 0, ready = 0;
    std::vector<Threads::Job> jobs;
    for (int i = 0; i < 8; ++i)
    {
        jobs.push_back(Threads::Run(
            [&, i]
            {
                {
                    const SequenceTicket turn;
                    ++come;
                    std::this_thread::sleep_for(2ms * (8 - i)); // the later, the faster
                    ready |= 1 << i;
                }
                const int before = (1 << i) - 1;
                EXPECT_EQ(ready & before, before) << i;
            }));
        // The next job starts only once this one holds its ticket, so the number i is also its
        // place in the order.
        while (come <= i)
            std::this_thread::yield();
    }
    for (const Threads::Job& job : jobs)
        job.Wait();
}

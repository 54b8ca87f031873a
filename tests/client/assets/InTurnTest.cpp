/*
 * Checks that threads leave their InTurn scopes in the order in which they entered, even when
 * later ones have less to do.
 */
#include "client/assets/InTurn.h"

#include "engine/io/Threads.h"

#include <gmock/gmock.h>

using namespace std::chrono_literals;

TEST(InTurnTest, WhoCameFirstLeavesFirst)
{
    std::atomic<int> arrived = 0, left = 0;
    int places[8];
    std::vector<Threads::Job> jobs;
    for (int i = 0; i < 8; ++i)
    {
        jobs.push_back(Threads::Run(
            [&, i]
            {
                {
                    const InTurn turn;
                    ++arrived;
                    std::this_thread::sleep_for(1ms * (8 - i)); // the later, the faster
                }
                places[i] = left++;
            }));
        // The next job starts only after this one has its turn, which fixes the order of arrival.
        while (arrived <= i)
            std::this_thread::yield();
    }
    for (const Threads::Job& job : jobs)
        job.Wait();
    EXPECT_THAT(places, testing::ElementsAre(0, 1, 2, 3, 4, 5, 6, 7));
}

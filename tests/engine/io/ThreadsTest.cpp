/*
 * Checks a pool that runs jobs on other threads and a queue of calls that run on the main thread.
 * Tests start jobs or post calls, join them through Wait, done, Finish or RunPosted, and only then
 * look at what they wrote, because the lambdas refer to locals of the test. The pool, the queue
 * and the error handler are shared by the whole process, so the fixture puts them back after each
 * test.
 */
#include "engine/io/Threads.h"

#include <mutex>
#include <numeric>
#include <set>
#include <stdexcept>
#include <thread>

#include <gtest/gtest.h>

using namespace std::chrono_literals;

namespace
{

struct ThreadsTest : testing::Test
{
    void TearDown() override
    {
        // Comes first: a job still running could otherwise post or report an error after the two
        // lines below have cleaned up.
        Threads::Finish();
        MainThread::DropPosted();
        Threads::SetErrorHandler(nullptr);
    }
};

TEST_F(ThreadsTest, AJobThatIsDoneShowsAllItWrote)
{
    for (int round = 0; round < 200; round++)
    {
        std::vector<int> result; // no lock: the done flag alone publishes it
        Threads::Job job = Threads::Run(
            [&]
            {
                result.resize(100);
                std::iota(result.begin(), result.end(), round);
            });
        // Odd rounds block in Wait, even rounds only poll done(), so both ways of joining must
        // make the vector visible.
        if (round % 2)
            job.Wait();
        while (!job.done())
            std::this_thread::yield();
        ASSERT_EQ(result.back(), round + 99);
    }
}

TEST_F(ThreadsTest, WaitingJobsDoNotHoldUpOthers)
{
    std::atomic<bool> open = false;
    std::vector<Threads::Job> waiting;
    for (int i = 0; i < 10; i++)
        waiting.push_back(Threads::Run([&] { open.wait(false); }));
    // Would never return if the ten blocked jobs above used up the threads there are.
    Threads::Run([] {}).Wait();
    EXPECT_FALSE(waiting.front().done());
    // The new value must be stored before the notification, since wait(false) goes back to sleep
    // while it still reads false.
    open = true;
    open.notify_all();
    // The jobs refer to the local flag and so must end before it does.
    Threads::Finish();
}

TEST_F(ThreadsTest, FinishWaitsForJobsAndForThoseTheyStart)
{
    for (int round = 0; round < 20; round++)
    {
        std::atomic<int> count = 0;
        for (int i = 0; i < 50; i++)
            Threads::Run(
                [&]
                {
                    Threads::Run([&] { count++; });
                    count++;
                });
        // Must also cover jobs that are started while it waits: 50 outer and 50 inner ones make
        // 100.
        Threads::Finish();
        ASSERT_EQ(count, 100);
    }
}

TEST_F(ThreadsTest, PostsRunInOrderAndNeverInsideTheCall)
{
    std::vector<std::thread> threads;
    std::vector<std::vector<int>> order(4); // main thread only, hence without a lock
    for (int sender = 0; sender < 4; sender++)
        threads.emplace_back(
            [&, sender]
            {
                for (int i = 0; i < 500; i++)
                    MainThread::Post([&, sender, i] { order[sender].push_back(i); });
            });
    while (order[0].size() + order[1].size() + order[2].size() + order[3].size() < 2000)
    {
        ASSERT_TRUE(MainThread::WaitForPost(10s));
        MainThread::RunPosted();
    }
    for (std::thread& thread : threads)
        thread.join();
    for (const std::vector<int>& numbers : order)
        EXPECT_TRUE(std::is_sorted(numbers.begin(), numbers.end()));

    int frames = 0;
    // The inner call is posted while the outer one runs, so it waits for the next RunPosted:
    // frames goes 0, 1, 2.
    MainThread::Post([&] { MainThread::Post([&] { frames = 2; }), frames = 1; });
    EXPECT_EQ(frames, 0);
    MainThread::RunPosted();
    EXPECT_EQ(frames, 1);
    MainThread::RunPosted();
    EXPECT_EQ(frames, 2);
    EXPECT_FALSE(MainThread::WaitForPost(1ms));
}

TEST_F(ThreadsTest, AnErrorEndsOnlyWhatRaisedIt)
{
    static std::mutex s_mutex;
    static std::multiset<std::string> s_errors;
    s_errors.clear();
    Threads::SetErrorHandler(
        [](std::string_view message)
        {
            std::lock_guard lock(s_mutex);
            s_errors.emplace(message);
        });
    bool ran = false;
    Threads::Run([] { throw std::runtime_error("job"); }).Wait();
    MainThread::Post([] { throw std::runtime_error("post"); });
    // An int carries no message, hence the "unknown error" expected below.
    MainThread::Post([] { throw 5; });
    MainThread::Post([&] { ran = true; });
    MainThread::RunPosted();
    EXPECT_TRUE(ran);
    EXPECT_EQ(s_errors, (std::multiset<std::string>{"job", "post", "unknown error"}));
}

TEST_F(ThreadsTest, ThreadsHaveSmallNumbersAndTheMainOneIsKnown)
{
    EXPECT_EQ(Threads::Number(), 1);
    EXPECT_TRUE(MainThread::IsCurrent());
    std::set<int> numbers;
    // Each thread is joined before the next starts, so the set needs no lock, and three entries
    // show that a number is not given out again.
    for (int i = 0; i < 3; i++)
        std::thread(
            [&]
            {
                EXPECT_FALSE(MainThread::IsCurrent());
                EXPECT_EQ(Threads::Number(), Threads::Number());
                numbers.insert(Threads::Number());
            })
            .join();
    EXPECT_EQ(numbers.size(), 3u);
    EXPECT_GT(*numbers.begin(), 1);
}

} // namespace

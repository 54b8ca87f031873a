/*
 * Measures work for benchmarks and judges the results against limits. Times come from Once,
 * repeated as often as TimesFor finds useful, with the fastest round kept; allocations come from
 * the replaced operator new, whose counter AllocationsOf reads before and after the work. The
 * reports print a line each and gather failures in s_failed, which Verdict turns into the exit
 * code.
 */
#include "bench/Measure.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <new>

namespace
{
// One counter for each thread, so that what others allocate meanwhile does not spoil a count.
thread_local std::int64_t t_allocations = 0;
bool s_failed = false;
// Being set is enough, even to an empty value.
const bool s_isForCounts = std::getenv("COUNTS_ONLY");

double Once(const std::function<void()>& work, int times)
{
    auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < times; ++i)
        work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count() / times;
}

double Read(clockid_t clock)
{
    timespec time;
    clock_gettime(clock, &time);
    return time.tv_sec + time.tv_nsec * 1e-9;
}

// Aims at rounds of 20 ms: work that takes 1 us is repeated 20'000 times, work of 50 ms runs once.
// The floor of 1e-9 avoids a division by zero for work too short for the clock.
int TimesFor(const std::function<void()>& work)
{
    if (s_isForCounts)
        return 1;
    double once = Once(work, 1);
    return std::clamp(static_cast<int>(0.02 / std::max(once, 1e-9)), 1, 10'000'000);
}
} // namespace

// The standard new[] and nothrow forms end up here by default, so they are counted too.
void* operator new(std::size_t size)
{
    ++t_allocations;
    if (void* at = std::malloc(size))
        return at;
    throw std::bad_alloc();
}
void* operator new(std::size_t size, std::align_val_t alignment)
{
    ++t_allocations;
    // aligned_alloc wants a multiple of the alignment: 100 bytes at 64 become 128.
    std::size_t align = static_cast<std::size_t>(alignment);
    if (void* at = std::aligned_alloc(align, (size + align - 1) / align * align))
        return at;
    throw std::bad_alloc();
}
void operator delete(void* at) noexcept
{
    std::free(at);
}
void operator delete(void* at, std::size_t) noexcept
{
    std::free(at);
}
void operator delete(void* at, std::align_val_t) noexcept
{
    std::free(at);
}
void operator delete(void* at, std::size_t, std::align_val_t) noexcept
{
    std::free(at);
}

double SecondsFor(const std::function<void()>& work)
{
    int times = TimesFor(work);
    double best = 1e9;
    for (int round = 0; round < 7; ++round)
        best = std::min(best, Once(work, times));
    return best;
}

double Ratio(const std::function<void()>& work, const std::function<void()>& base)
{
    // Each side has its own number of repeats, so a short base still fills a round of its own.
    int workTimes = TimesFor(work), baseTimes = TimesFor(base);
    double bestWork = 1e9, bestBase = 1e9;
    for (int round = 0; round < 9; ++round)
    {
        bestWork = std::min(bestWork, Once(work, workTimes));
        bestBase = std::min(bestBase, Once(base, baseTimes));
    }
    std::printf("  %.3f us against %.3f us\n", bestWork * 1e6, bestBase * 1e6);
    return bestWork / bestBase;
}

double ThreadSeconds()
{
    return Read(CLOCK_THREAD_CPUTIME_ID);
}

double ProgramSeconds()
{
    return Read(CLOCK_PROCESS_CPUTIME_ID);
}

std::int64_t AllocationsOf(const std::function<void()>& work)
{
    std::int64_t before = t_allocations;
    work();
    return t_allocations - before;
}

bool Report(std::string_view what, double ratio, double limit)
{
    // With counts alone a ratio means nothing: it is neither printed nor able to fail the run.
    if (s_isForCounts)
        return true;
    bool holds = ratio <= limit;
    s_failed |= !holds;
    // A string_view need not end in a zero, hence the length given to printf.
    std::printf("%-60.*s %6.2f times, at most %.2f%s\n", static_cast<int>(what.size()), what.data(), ratio,
                limit, holds ? "" : "  TOO SLOW");
    return holds;
}

bool ReportAllocations(std::string_view what, std::int64_t count, std::int64_t limit)
{
    return ReportCount(std::string(what) + ", allocations", count, limit);
}

bool ReportCount(std::string_view what, std::int64_t count, std::int64_t limit)
{
    bool holds = count <= limit;
    s_failed |= !holds;
    std::printf("%-72.*s %6lld, at most %lld%s\n", static_cast<int>(what.size()), what.data(),
                static_cast<long long>(count), static_cast<long long>(limit), holds ? "" : "  TOO MANY");
    return holds;
}

int Verdict()
{
    return s_failed ? 1 : 0;
}

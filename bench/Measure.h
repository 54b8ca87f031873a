#pragma once

#include <cstdint>
#include <functional>
#include <string_view>

// Small tools for benchmarks that compare two ways of doing the same within one run. Started with COUNTS_ONLY in the
// environment, as ./test does, they report counts alone, which are the same on every machine, and measure no times.

/// Seconds for one call, the fastest of several rounds that last long enough to measure.
double SecondsFor(const std::function<void()>& work);
/// How much longer `work` takes than `base`; both are measured in turns, so that a busy machine slows both.
double Ratio(const std::function<void()>& work, const std::function<void()>& base);
/// Processor time so far, in seconds: what others do on the machine does not count.
double ThreadSeconds();  ///< of this thread
double ProgramSeconds(); ///< of all threads
/// Allocations made by one call on this thread.
std::int64_t AllocationsOf(const std::function<void()>& work);
/// Prints a line with the ratio and its limit; returns whether it holds.
bool Report(std::string_view what, double ratio, double limit);
bool ReportAllocations(std::string_view what, std::int64_t count, std::int64_t limit = 0);
/// The same for objects, requests, draw calls and the like.
bool ReportCount(std::string_view what, std::int64_t count, std::int64_t limit = 0);
/// The exit code: 0 when every report held.
int Verdict();

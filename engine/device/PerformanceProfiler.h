#pragma once

/// The service that measures performance on players' phones. Here it only counts how often it was started.
namespace PerformanceProfiler
{
inline int starts = 0;

inline void Start(bool /*fromStart*/)
{
    ++starts;
}
} // namespace PerformanceProfiler

#pragma once

/// Stand-in for a service that measures performance on players' phones: only counts its starts.
namespace PerformanceProfiler
{
inline int starts = 0;

inline void Start(bool /*fromStart*/)
{
    ++starts;
}
} // namespace PerformanceProfiler

// The folder's part in the frame.

#include "client/devtools/profiler/XProfiler.h"
#include "client/devtools/profiler/XProfilerLoggerPage.h"
#include "client/devtools/reports/CSVReport.h"
#include "engine/objects/Frame.h"

// A static initialiser adds one function to the frame's Reset phase, which resets the profiler,
// its logger page and the CSV report in turn.
[[maybe_unused]] static const bool s_added = []
{
    Frame::Add(Phase::Reset,
               []
               {
                   XProfiler::Reset();
                   XProfilerLoggerPage::Reset();
                   CSVReport::Reset();
               });
    return true;
}();

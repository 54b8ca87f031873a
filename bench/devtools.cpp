// uses client/devtools
// What the developers' overlay costs while nobody looks at it, and when a page refreshes with much to show.

#include "bench/Measure.h"
#include "client/devtools/profiler/XProfiler.h"
#include "client/devtools/profiler/XProfilerLoggerPage.h"
#include "engine/lua/LuaState.h"
#include "engine/objects/Frame.h"
#include "engine/objects/Log.h"
#include "engine/objects/Scene.h"

#include <cstdio>

namespace
{
void CollectTheLog()
{
    using Page = XProfilerLoggerPage;
    constexpr int c_lines = 900;
    auto write = [](int lines)
    {
        // Calls the handler directly, so the cost of the log itself stays out.
        for (int i = 0; i < lines; ++i)
            Page::OnlogMessageReceived("a line of the usual length, as the game writes them", "",
                                       Log::Level::Info);
    };
    const auto page = New<Page>();
    // Clears the store each time, so its 900 lines always go in from the start.
    auto intoEmpty = [&]
    {
        page->ClearList();
        write(c_lines);
    };
    // Fills the store before intoFull is timed, which writes as many lines but clears nothing.
    write(c_lines);
    auto intoFull = [&] { write(c_lines); };
    const double seconds = SecondsFor([&] { write(100'000); });
    Report("a log line into a full store, against an empty one", Ratio(intoFull, intoEmpty), 1.5);
    std::printf("  100,000 lines in %.0f ms\n", seconds * 1e3);
}

void StayClosed()
{
    auto frame = [] { Frame::Run(0.02); };
    frame();
    // Has to be taken before the overlay is added, since the component then stays in the scene.
    const double without = SecondsFor(frame);
    SceneObject::Make("profiler")->AddComponent<XProfiler>();
    // Lets the new component have its first frame outside the measurement.
    frame();
    const double with = SecondsFor(frame);
    std::printf("  a frame takes %.2f us without the overlay, %.2f us with it\n", without * 1e6, with * 1e6);
    ReportAllocations("a frame with the closed overlay", AllocationsOf(frame));
}
} // namespace

int main()
{
    // Swallows the log, so that output to a console does not enter the times.
    Log::SetSink([](Log::Level, std::string_view) {});
    LuaState::Open();
    CollectTheLog();
    StayClosed();
    return Verdict();
}

/*
 * Writes each reported exception to a file and keeps the latest in memory. Exceptions from the log
 * come through a listener on Log::onLine and then take the same path as direct calls. The mutex
 * guards the state in memory; it is not held while a report is written or a listener added.
 */
#include "engine/device/CrashReports.h"

#include "engine/io/Files.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"

#include <deque>
#include <mutex>

namespace
{
constexpr std::size_t c_maxReports = 100;
// 5 << 20 is 5,242,880 bytes. The size is checked before a report is added, so the file can end up
// larger by that report.
constexpr std::uint64_t c_largestFile = 5 << 20;

struct State
{
    std::string applicationId;
    bool handlesExceptions = false;
    std::deque<CrashReports::Report> reports;
};
std::mutex s_mutex;
State s_state;

void ReportLine(std::string message, std::string stack, Log::Level level)
{
    if (level == Log::Level::Exception)
        CrashReports::ReportException("Unhandled exception", message, stack);
}

/// An error on every frame must not fill the disk, nor keep later ones from being stored.
void Store(const CrashReports::Report& report)
{
    const std::string& folder = Files::roots().persistentData;
    const std::string file = folder + "/crash-reports.txt";
    if (folder.empty())
        return;
    // A file that does not exist yet counts as empty.
    if (Files::Size(file).ValueOr(0) > c_largestFile)
        (void)Files::Move(file, folder + "/crash-reports.old.txt"); // in place of the one before
    std::string text = Format("{0:yyyy-MM-dd HH:mm:ss} {1}: {2}", std::chrono::system_clock::now(),
                              report.name, report.message);
    if (!report.stackTrace.empty())
        text += "\n" + report.stackTrace;
    // This must stay below the level Exception: ReportLine would send it back here, and the write
    // could fail again and again.
    if (Result<void> written = Files::AppendLine(file, text); !written)
        Log::Warning("A crash report is not stored: " + written.error());
}
} // namespace

void CrashReports::Initialize(std::string applicationId)
{
    std::lock_guard lock(s_mutex);
    s_state.applicationId = std::move(applicationId);
}

void CrashReports::EnableExceptionHandler()
{
    {
        std::lock_guard lock(s_mutex);
        // A second call ends here, else each exception would be reported twice.
        if (std::exchange(s_state.handlesExceptions, true))
            return;
    }
    Log::onLine.Add(&ReportLine);
}

void CrashReports::ReportException(const std::string& name, const std::string& message,
                                   const std::string& stackTrace)
{
    Report report{name, message, stackTrace};
    Store(report);
    std::lock_guard lock(s_mutex);
    s_state.reports.push_back(std::move(report));
    // The 101st report pushes out the oldest.
    if (s_state.reports.size() > c_maxReports)
        s_state.reports.pop_front();
}

std::string CrashReports::applicationId()
{
    std::lock_guard lock(s_mutex);
    return s_state.applicationId;
}

bool CrashReports::handlesExceptions()
{
    std::lock_guard lock(s_mutex);
    return s_state.handlesExceptions;
}

std::vector<CrashReports::Report> CrashReports::reports()
{
    std::lock_guard lock(s_mutex);
    return {s_state.reports.begin(), s_state.reports.end()};
}

void CrashReports::Reset()
{
    // The flag is cleared below, so the listener must go too, or enabling the handler again would
    // add a second one.
    Log::onLine.Remove(&ReportLine);
    std::lock_guard lock(s_mutex);
    s_state = {};
}

#pragma once

#include <string>
#include <vector>

/// Keeps what would go to a crash-report service: in a list for whoever looks at it now, and in the file
/// "crash-reports.txt" of the persistent data for later; a full one becomes "crash-reports.old.txt". May be called from
/// any thread.
namespace CrashReports
{
void Initialize(std::string applicationId);
/// Also reports unhandled exceptions from now on.
void EnableExceptionHandler();
void ReportException(const std::string& name, const std::string& message, const std::string& stackTrace);

struct Report
{
    std::string name, message, stackTrace;
};
std::string applicationId(); ///< empty until it is initialised
bool handlesExceptions();
std::vector<Report> reports(); ///< last hundred
void Reset();
} // namespace CrashReports

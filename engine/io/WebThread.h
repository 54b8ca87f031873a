#pragma once

#include <atomic>
#include <memory>

class WebJob;

/// Network thread, which moves all web traffic. Ends with the program.
namespace WebThread
{

void Prepare(); ///< at the program's start: the first to need it may be a destructor, which must not fail
void Start(std::shared_ptr<WebJob> job);
void Resume(std::shared_ptr<WebJob> job); ///< its receiver has caught up
void SetPriority(std::shared_ptr<WebJob> job, int rank, int priority);
void Stop(std::shared_ptr<WebJob> job); ///< closes the connection soon

bool IsBusy(); ///< whether requests are under way

/// Requests have no time limit, but when all connections are taken, one that has been silent for so many seconds
/// leaves its own to those that wait.
inline std::atomic<double> maxSilence = 30;

} // namespace WebThread

#pragma once

#include <memory>

class WebJob;

/// The one thread that moves all web traffic. It starts with the first request and ends with the program.
namespace WebThread
{

void Start(std::shared_ptr<WebJob> job);
void Resume(std::shared_ptr<WebJob> job);                    ///< its receiver has caught up
void SetPriority(std::shared_ptr<WebJob> job, int priority); ///< while it waits for its limit
void Stop(std::shared_ptr<WebJob> job);                      ///< closes the connection soon

bool IsBusy(); ///< requests are under way

} // namespace WebThread

#pragma once

#include <functional>
#include <memory>

/// Work beside the main thread whose ends are told in the order of the starts, however long each takes.
/// Main thread only.
namespace OrderedJobs
{

/// Whoever drops it hears nothing more of the job.
using Interest = std::shared_ptr<const std::function<void()>>;

/// `then` runs on the main thread with its posted work, never within this call.
[[nodiscard]] Interest Run(std::function<void()> work, std::function<void()> then);

} // namespace OrderedJobs

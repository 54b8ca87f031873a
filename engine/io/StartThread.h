#pragma once

#include <functional>
#include <thread>

/// Starts a thread. Without memory for its stack it does as `new`: the new-handler may find some, or throws.
std::thread StartThread(const std::function<void()>& work);

#pragma once

#include <functional>
#include <mutex>
#include <utility>
#include <vector>

/// Task queue of a thread with a loop. The caller of `Add` also wakes the loop.
class TaskQueue
{
public:
    void Add(std::function<void()> order)
    {
        const std::lock_guard lock(m_lock);
        m_tasks.push_back(std::move(order));
    }

    void Run()
    {
        std::vector<std::function<void()>> orders;
        {
            const std::lock_guard lock(m_lock);
            orders.swap(m_tasks);
        }
        for (const auto& order : orders)
            order();
    }

private:
    std::mutex m_lock;
    std::vector<std::function<void()>> m_tasks;
};

#pragma once

#include <functional>
#include <mutex>
#include <utility>
#include <vector>

/// Work that other threads hand to one with a loop of its own. Whoever adds some also wakes that loop.
class Orders
{
public:
    void Add(std::function<void()> order)
    {
        const std::lock_guard lock(m_lock);
        m_orders.push_back(std::move(order));
    }

    void Run()
    {
        std::vector<std::function<void()>> orders;
        {
            const std::lock_guard lock(m_lock);
            orders.swap(m_orders);
        }
        for (const auto& order : orders)
            order();
    }

private:
    std::mutex m_lock;
    std::vector<std::function<void()>> m_orders;
};

#pragma once

#include "engine/objects/Log.h"

/// Enabled components that take part in a phase. The list may change during iteration: new ones wait for the
/// next one, removed ones are skipped.
template <class T>
class ActiveList
{
public:
    void Add(T* item) { m_items.push_back(item); }
    void Remove(T* item)
    {
        auto at = std::find(m_items.begin(), m_items.end(), item);
        if (at == m_items.end())
            return;
        if (m_walks)
            *at = nullptr;
        else
            m_items.erase(at);
    }

    /// Calls a function for each; exceptions are logged, and the next one runs.
    template <class F>
    void ForEach(F&& call)
    {
        ++m_walks;
        for (std::size_t i = 0, count = m_items.size(); i < count; ++i)
            if (T* item = m_items[i])
                Log::Guard([&] { call(*item); });
        if (--m_walks == 0)
            std::erase(m_items, nullptr);
    }

    const std::vector<T*>& items() const { return m_items; }

private:
    std::vector<T*> m_items;
    int m_walks = 0;
};

#pragma once

#include "engine/objects/Log.h"

/// The components that take part in a phase. It may change while it is walked: those that join wait for the
/// next walk, those that leave are passed over.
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

    /// An error of one goes to the log, and the next one has its turn.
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

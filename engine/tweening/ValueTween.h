#pragma once

#include "engine/tweening/Tween.h"

/// Animates a number or vector through a getter and a setter.
template <class V>
class ValueTween final : public Tween
{
public:
    ValueTween(Counted* owner, Callback<V> get, Action<V> set, V end)
        : m_get(std::move(get))
        , m_set(std::move(set))
        , m_end(end)
    {
        m_owner = owner;
    }

protected:
    void Begin(bool again) override
    {
        V change = m_end - m_start;
        m_start = m_get();
        if (again)
            m_end = m_start + change;
    }
    void Write(double way) override
    {
        using Factor = std::conditional_t<std::is_same_v<V, double>, double, float>;
        // Exactly the end value, so that counters reach their last integer.
        m_set(way == 1 ? m_end : m_start + (m_end - m_start) * static_cast<Factor>(way));
    }
    void End() override
    {
        Tween::End();
        m_get = nullptr;
        m_set = nullptr;
    }

private:
    Callback<V> m_get;
    Action<V> m_set;
    V m_start{};
    V m_end;
};

#pragma once

#include "engine/objects/Math.h"
#include "engine/objects/Ref.h"

#include <algorithm>
#include <limits>
#include <memory>
#include <vector>

/// Value that several owners change for a time, such as the fog of a scene. It reads as the latest override that still
/// stands, blended with what lies below it; assigning changes the value beneath all overrides. An override ends with
/// its owner, so nobody has to remember an old value.
template <class T>
class Overridable
{
public:
    using Overridden = T;

    Overridable(T value = {}) : m_beneath(std::move(value)) {}
    Overridable(const Overridable& other) : m_beneath(other.Get()) {}
    Overridable& operator=(const Overridable& other) { return *this = other.Get(); }
    Overridable& operator=(T value)
    {
        m_beneath = std::move(value);
        return *this;
    }

    operator T() const { return Get(); }
    T Get() const { return Above(std::numeric_limits<int>::min()); }
    /// The value that assigning changes.
    const T& beneath() const { return m_beneath; }
    /// The value as it would be with the overrides of that rank and above alone.
    T Above(int rank) const
    {
        T value = m_beneath;
        if (m_overrides)
            for (const Override& one : *m_overrides)
                if (one.owner && one.rank >= rank)
                    value = one.Over(value);
        return value;
    }
    bool isOverridden() const { return m_overrides && !m_overrides->empty(); }

    /// Begins the owner's override, or changes it where it is. A new one lies on top of all others of its rank. The weight
    /// is its fraction of the present value; only numbers and colours are blended.
    void Set(Counted& owner, T value, float weight = 1, int rank = 0)
    {
        if (!m_overrides)
            m_overrides = std::make_unique<std::vector<Override>>();
        std::erase_if(*m_overrides, [](const Override& one) { return !one.owner; });
        auto at = Find(owner);
        if (at == m_overrides->end())
            at = m_overrides->insert(std::ranges::upper_bound(*m_overrides, rank, {}, &Override::rank),
                                     Override{&owner, rank});
        at->value = std::move(value);
        at->weight = weight;
    }

    void Release(const Counted& owner)
    {
        if (m_overrides) // the list stays: cameras override some values in each frame
            std::erase_if(*m_overrides,
                          [&](const Override& one) { return !one.owner || one.owner.get() == &owner; });
    }

    /// Ends the owner's override, but leaves its value: it becomes the one beneath.
    void Keep(const Counted& owner)
    {
        if (!m_overrides)
            return;
        if (const auto at = Find(owner); at != m_overrides->end())
            m_beneath = at->Over(m_beneath);
        Release(owner);
    }

private:
    struct Override
    {
        Weak<Counted> owner;
        int rank;
        T value{};
        float weight = 1;

        T Over(const T& below) const
        {
            if constexpr (requires { T(Lerp(below, value, weight)); })
                return weight >= 1 ? value : T(Lerp(below, value, weight));
            else
                return value;
        }
    };

    auto Find(const Counted& owner) const
    {
        return std::ranges::find_if(*m_overrides,
                                    [&](const Override& one) { return one.owner.get() == &owner; });
    }

    T m_beneath;
    std::unique_ptr<std::vector<Override>> m_overrides;
};

#pragma once

#include "engine/objects/Ref.h"

/// Takes the oldest entry with a living object out of a pool; null when there is none. Scripts may have destroyed
/// pooled objects. `objectOf` returns the object of an entry.
template <class Pool, class F>
typename Pool::value_type TakeLiving(Pool& pool, F&& objectOf)
{
    while (!pool.empty())
    {
        auto oldest = std::move(pool.front());
        pool.erase(pool.begin());
        if (oldest && objectOf(*oldest))
            return oldest;
    }
    return nullptr;
}

/// The same for entries with a `gameObject()`, such as item renderers.
template <class Pool>
typename Pool::value_type TakeLiving(Pool& pool)
{
    return TakeLiving(pool, [](const auto& entry) { return entry.gameObject() != nullptr; });
}

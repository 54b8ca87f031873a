#pragma once

#include "engine/objects/Ref.h"

/// The oldest entry of a pool whose object still lives, taken out; null when there is none. Scripts may have ended
/// objects that lay there. `objectOf` gives an entry's object.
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

/// The same for entries with a `gameObject()`, as item renderers are.
template <class Pool>
typename Pool::value_type TakeLiving(Pool& pool)
{
    return TakeLiving(pool, [](const auto& entry) { return entry.gameObject() != nullptr; });
}

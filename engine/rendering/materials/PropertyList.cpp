/*
 * Looks up many properties with one walk over two sorted lists, the keys and the entries of the
 * values, instead of one search per key.
 */
#include "engine/rendering/materials/PropertyList.h"

namespace
{
template <class T>
std::pair<int, PropertyValues::Place> OrderOf(const T& one)
{
    return {one.id.value, one.place};
}
} // namespace

PropertyList::PropertyList(std::span<const Key> keys)
{
    for (const Key& key : keys)
        m_keys.push_back({key, m_keys.size()});
    std::ranges::sort(m_keys, {}, [](const Sorted& sorted) { return OrderOf(sorted.key); });
}

void PropertyList::Take(const PropertyValues& from, std::span<Vector4> into) const
{
    auto entry = from.entries().begin(), end = from.entries().end();
    for (const auto& [key, index] : m_keys)
    {
        const auto wanted = OrderOf(key);
        while (entry != end && OrderOf(*entry) < wanted)
            ++entry;
        if (entry == end)
            return;
        // The entry is not passed here, so a key listed twice gets its value at both indexes.
        if (OrderOf(*entry) == wanted)
            into[index] = entry->value;
    }
}

/*
 * Keeps siblings in the slots from m_first to the end of m_slots, or a lone first one in m_only,
 * which must be null once the vector is in use. Insert and Remove shift the shorter side and leave
 * the shifted ones with outdated slot notes. IndexOf copes with that by searching outwards from
 * the note, and BeginAt makes or reclaims the room in front.
 */
#include "engine/objects/Siblings.h"

#include "engine/objects/Transform.h"

std::size_t Siblings::IndexOf(const Transform& one) const
{
    if (m_only)
        return 0;
    // Others may have come and gone since its slot was noted, so it stands there or not far away.
    const std::size_t noted = std::clamp(one.m_slot, m_first, m_slots.size() - 1);
    std::size_t below = noted, above = noted;
    // The transform must be in the list, since only finding it ends the loop.
    while (m_slots[below] != &one && m_slots[above] != &one)
    {
        below -= below > m_first;
        above += above + 1 < m_slots.size();
    }
    one.m_slot = m_slots[below] == &one ? below : above;
    constexpr std::size_t c_far = 256;
    if (above - below > c_far) // and so must be others
        for (std::size_t i = m_first; i < m_slots.size(); ++i)
            m_slots[i]->m_slot = i;
    return one.m_slot - m_first;
}

void Siblings::BeginAt(std::size_t first)
{
    std::vector<Transform*> slots(first);
    slots.reserve(first + 2 * size());
    slots.insert(slots.end(), begin(), end());
    m_slots = std::move(slots);
    m_first = first;
    for (std::size_t i = first; i < m_slots.size(); ++i)
        m_slots[i]->m_slot = i;
}

void Siblings::Insert(std::size_t index, Transform& one)
{
    if (m_slots.empty() && !m_only)
    {
        m_only = &one;
        one.m_slot = 0;
        return;
    }
    if (m_only)
        m_slots.push_back(std::exchange(m_only, nullptr));
    index = std::min(index, size());
    if (index < size() / 2)
    {
        // Frees as many slots as there are elements, so that a run of insertions at the front
        // seldom copies them all.
        if (m_first == 0)
            BeginAt(size());
        const auto at = m_slots.begin() + m_first--;
        std::move(at, at + index, at - 1);
        m_slots[m_first + index] = &one;
    }
    else
    {
        // Reclaims the free front instead of growing, as when siblings keep leaving at the front
        // and joining at the end.
        if (m_slots.size() == m_slots.capacity() && m_first > size())
            BeginAt(0);
        m_slots.insert(m_slots.begin() + m_first + index, &one);
    }
    one.m_slot = m_first + index;
}

void Siblings::Move(Transform& one, std::size_t index)
{
    if (m_only)
        return;
    const std::size_t from = IndexOf(one), to = std::min(index, size() - 1);
    // Of 10 siblings, moving 0 to 9 is a distance of 9 > 5: removing and inserting then shifts no
    // other, instead of nine.
    if (std::max(from, to) - std::min(from, to) > size() / 2) // fewer stand outside than between
    {
        Remove(one);
        return Insert(to, one);
    }
    const auto first = m_slots.begin() + m_first;
    if (to < from)
        std::move_backward(first + to, first + from, first + from + 1);
    else
        std::move(first + from + 1, first + to + 1, first + from);
    first[to] = &one;
    one.m_slot = m_first + to;
}

void Siblings::Remove(const Transform& one)
{
    if (m_only)
    {
        m_only = nullptr;
        return;
    }
    const std::size_t index = IndexOf(one);
    const auto first = m_slots.begin() + m_first, at = first + index;
    if (index < size() / 2)
    {
        std::move_backward(first, at, at + 1);
        ++m_first;
    }
    else
        m_slots.erase(at);
}

void Siblings::Replace(const Transform& old, Transform& one)
{
    (m_only ? m_only : m_slots[m_first + IndexOf(old)]) = &one;
    // With the vector in use, IndexOf has just corrected this note.
    one.m_slot = old.m_slot;
}

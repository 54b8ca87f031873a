#pragma once

#include <iterator>
#include <vector>

class Transform;

/// Transforms in sibling order. Each knows its approximate index, so that finding one among thousands is
/// quick; adding, removing or moving one at either end moves no other.
class Siblings
{
public:
    using Iterator = Transform* const*;

    Iterator begin() const { return m_slots.empty() ? &m_only : m_slots.data() + m_first; }
    Iterator end() const
    {
        return m_slots.empty() ? &m_only + (m_only != nullptr) : m_slots.data() + m_slots.size();
    }
    auto rbegin() const { return std::reverse_iterator(end()); }
    auto rend() const { return std::reverse_iterator(begin()); }
    std::size_t size() const { return end() - begin(); }
    bool empty() const { return begin() == end(); }
    Transform* operator[](std::size_t index) const { return begin()[index]; }
    Transform* front() const { return *begin(); }

    std::size_t IndexOf(const Transform& one) const;
    /// Inserts before the index, or at the end when there are fewer.
    void Insert(std::size_t index, Transform& one);
    void Add(Transform& one) { Insert(size(), one); }
    /// Moves to the index, or to the end when there are fewer.
    void Move(Transform& one, std::size_t index);
    void Remove(const Transform& one);
    void Replace(const Transform& old, Transform& one);

private:
    /// Moves all elements, so that the first one is in this slot.
    void BeginAt(std::size_t first);

    Transform* m_only = nullptr; ///< the first one, as in most bones, needs no memory elsewhere
    std::vector<Transform*> m_slots;
    std::size_t m_first = 0; ///< slots before it are free
};

#pragma once

#include <iterator>
#include <vector>

class Transform;

/// Transforms in the order of siblings. Each knows about where it stands, so that none is searched for among
/// thousands; and one that comes, goes or moves at either end moves no other.
class Siblings
{
public:
    using Iterator = Transform* const*;

    Iterator begin() const { return m_slots.data() + m_first; }
    Iterator end() const { return m_slots.data() + m_slots.size(); }
    auto rbegin() const { return std::reverse_iterator(end()); }
    auto rend() const { return std::reverse_iterator(begin()); }
    std::size_t size() const { return m_slots.size() - m_first; }
    bool empty() const { return size() == 0; }
    Transform* operator[](std::size_t index) const { return begin()[index]; }
    Transform* front() const { return *begin(); }

    std::size_t IndexOf(const Transform& one) const;
    /// At the end when there are fewer.
    void Insert(std::size_t index, Transform& one);
    void Add(Transform& one) { Insert(size(), one); }
    /// To the end when there are fewer.
    void Move(Transform& one, std::size_t index);
    void Remove(const Transform& one);
    void Replace(const Transform& old, Transform& one);

private:
    /// Moves all to begin at that slot.
    void BeginAt(std::size_t first);

    std::vector<Transform*> m_slots;
    std::size_t m_first = 0; ///< those before it are free
};

#pragma once

#include "engine/objects/Type.h"

#include <algorithm>
#include <stdexcept>

/// Hash map that keeps the order of insertion. The order can be accessed by index,
/// sorted and shortened without changing the map; removing takes linear time.
template <class K, class V, class Hash = std::hash<K>, class Equal = std::equal_to<K>>
class DictionaryExt
{
    using Map = std::unordered_map<K, V, Hash, Equal>;

public:
    std::vector<K> mList; ///< the keys, in order

    DictionaryExt() = default;
    explicit DictionaryExt(int capacity)
    {
        m_map.reserve(capacity);
        mList.reserve(capacity);
    }
    explicit DictionaryExt(Hash hash, Equal equal = {}) : m_map(0, std::move(hash), std::move(equal)) {}

    std::size_t size() const { return mList.size(); }
    bool empty() const { return mList.empty(); }
    bool ContainsKey(const K& key) const { return m_map.contains(key); }
    /// Null when the key is missing.
    V* TryGet(const K& key)
    {
        auto at = m_map.find(key);
        return at == m_map.end() ? nullptr : &at->second;
    }
    const V* TryGet(const K& key) const { return const_cast<DictionaryExt*>(this)->TryGet(key); }
    /// Throws when the key is missing.
    const V& operator[](const K& key) const { return m_map.at(key); }
    V& operator[](const K& key) { return m_map.at(key); }
    /// Keeps the position of an existing key.
    void Set(const K& key, V value)
    {
        if (V* there = TryGet(key))
            *there = std::move(value);
        else
            Add(key, std::move(value));
    }
    /// Throws when the key exists already; the map is unchanged then.
    void Add(const K& key, V value)
    {
        if (!m_map.try_emplace(key, std::move(value)).second)
            throw std::invalid_argument("The key is in the dictionary already");
        mList.push_back(key);
    }
    bool Remove(const K& key)
    {
        K kept = key; // it may be the entry itself
        if (auto at = std::find(mList.begin(), mList.end(), kept); at != mList.end())
            mList.erase(at);
        return m_map.erase(kept) > 0;
    }
    /// Removes keys that are in the same order here, in one pass.
    void RemoveInOrder(const std::vector<K>& keys)
    {
        auto next = keys.begin();
        std::erase_if(mList, [&](const K& key)
                      { return next != keys.end() && key == *next && m_map.erase(*next++) > 0; });
    }
    bool RemoveAt(int index)
    {
        K key{};
        if (!GetTryKey(index, key) || IsNone(key))
            return false;
        mList.erase(std::find(mList.begin(), mList.end(), key));
        return m_map.erase(key) > 0;
    }
    void Clear()
    {
        mList.clear();
        m_map.clear();
    }

    void Sort() { std::sort(mList.begin(), mList.end()); }
    template <class Before>
    void Sort(Before before)
    {
        std::sort(mList.begin(), mList.end(), before);
    }
    template <class Before>
    void Sort(int index, int count, Before before)
    {
        if (index < 0 || count < 0 || static_cast<std::size_t>(index) + count > size())
            throw std::out_of_range("The range to sort lies outside the dictionary");
        std::sort(mList.begin() + index, mList.begin() + index + count, before);
    }

    bool GetTryKey(int index, K& key) const
    {
        bool inside = index >= 0 && static_cast<std::size_t>(index) < size();
        key = inside ? mList[index] : K{};
        return inside;
    }
    bool GetTryValue(int index, V& value) const
    {
        K key{};
        const V* found = GetTryKey(index, key) && !IsNone(key) ? TryGet(key) : nullptr;
        value = found ? *found : V{};
        return found;
    }
    /// Throws when the index is out of range.
    const K& GetKey(int index) const { return mList.at(index); }
    const V& GetValue(int index) const { return m_map.at(mList.at(index)); }
    V& GetValue(int index) { return m_map.at(mList.at(index)); }
    V GetValueSafe(int index) const
    {
        const K& key = mList.at(index);
        const V* found = IsNone(key) ? nullptr : TryGet(key);
        return found ? *found : V{};
    }

private:
    static bool IsNone(const K& key)
    {
        if constexpr (std::is_constructible_v<bool, const K&> && (std::is_class_v<K> || std::is_pointer_v<K>))
            return !static_cast<bool>(key);
        else
            return false;
    }

    Map m_map;
};

/// For scripts, a map that is iterated in its own order.
template <class K, class V, class... Rest>
struct TypeInfo<DictionaryExt<K, V, Rest...>>
{
    using Dictionary = DictionaryExt<K, V, Rest...>;
    static constexpr MapOps ops{[](const void* map) { return static_cast<const Dictionary*>(map)->size(); },
                                [](void* map, const void* key) -> void* {
                                    return static_cast<Dictionary*>(map)->TryGet(*static_cast<const K*>(key));
                                },
                                [](void* map, const void* key) -> void*
                                {
                                    auto& dictionary = *static_cast<Dictionary*>(map);
                                    if (!dictionary.ContainsKey(*static_cast<const K*>(key)))
                                        dictionary.Add(*static_cast<const K*>(key), V{});
                                    return dictionary.TryGet(*static_cast<const K*>(key));
                                },
                                [](void* map, const void* key)
                                { static_cast<Dictionary*>(map)->Remove(*static_cast<const K*>(key)); },
                                [](void* map, void* context, MapOps::Visit visit)
                                {
                                    auto& dictionary = *static_cast<Dictionary*>(map);
                                    for (const K& key : dictionary.mList)
                                        visit(context, &key, dictionary.TryGet(key));
                                }};
    static constexpr Type type = []
    {
        Type made = detail::MakeType<Dictionary>(Kind::Map);
        made.key = &TypeInfo<K>::type;
        made.element = &TypeInfo<V>::type;
        made.map = &ops;
        return made;
    }();
};

#pragma once

#include "engine/objects/Log.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <typeinfo>
#include <unordered_map>
#include <vector>

/// Statistics of a pool, for the developer tools.
class PoolInterface
{
public:
    virtual ~PoolInterface() = default;
    virtual int countActive() const = 0;   ///< number of elements in use
    virtual int countInactive() const = 0; ///< number of available elements
    virtual const std::type_info& objectType() const = 0;
    /// Addresses of the available elements.
    virtual std::vector<const void*> collection() const = 0;
};

/// All pools of the program, in order of creation.
struct ObjectPoolStatic
{
    static std::vector<PoolInterface*>& s_AllObjectPool();
};

/// Pool of plain elements: the one released last is used first. Pools live as long as the program.
/// Main thread only.
template <class T>
class ObjectPool : public PoolInterface
{
public:
    using Change = std::function<void(T&)>;

    explicit ObjectPool(Change actionOnGet = {}, Change actionOnRelease = {})
        : m_ActionOnGet(std::move(actionOnGet))
        , m_ActionOnRelease(std::move(actionOnRelease))
    {
        ObjectPoolStatic::s_AllObjectPool().push_back(this);
    }
    ~ObjectPool() override { std::erase(ObjectPoolStatic::s_AllObjectPool(), this); }
    ObjectPool(const ObjectPool&) = delete;

    int countAll() const { return static_cast<int>(m_all.size()) + m_dropped; }
    int totalCount() const { return countAll(); }
    int countInactive() const override { return static_cast<int>(m_Stack.size()); }
    int countActive() const override { return countAll() - countInactive(); }
    const std::type_info& objectType() const override { return typeid(T); }
    std::vector<const void*> collection() const override { return {m_Stack.begin(), m_Stack.end()}; }

    T* Get()
    {
        if (m_Stack.empty())
            m_Stack.push_back(Make());
        Slot* slot = m_Stack.back();
        m_Stack.pop_back();
        slot->isWaiting = false;
        if (m_ActionOnGet)
            m_ActionOnGet(*slot);
        return slot;
    }

    /// Releasing an element twice logs an error and has no effect.
    void Release(T* element)
    {
        auto* slot = static_cast<Slot*>(element);
        if (slot->isWaiting)
            return Log::Error("Internal error. Trying to destroy object that is already released to pool.");
        // It may come from a pool that this one has replaced since.
        if constexpr (std::is_base_of_v<Counted, T>)
            if (!std::ranges::count(m_all, slot, &Owner::get))
                m_all.emplace_back(slot);
        if (m_ActionOnRelease)
            m_ActionOnRelease(*element);
        slot->isWaiting = true;
        m_Stack.push_back(slot);
    }

    /// Frees the available elements. They still count as in use afterwards.
    void ClearAll()
    {
        m_dropped += countInactive();
        std::erase_if(m_all, [](const Owner& slot) { return slot->isWaiting; });
        m_Stack.clear();
    }

private:
    struct Slot final : T
    {
        bool isWaiting = false;
    };
    using Owner = std::conditional_t<std::is_base_of_v<Counted, T>, Ref<Slot>, std::unique_ptr<Slot>>;

    Slot* Make()
    {
        if constexpr (std::is_base_of_v<Counted, T>)
            return m_all.emplace_back(New<Slot>()).get();
        else
            return m_all.emplace_back(std::make_unique<Slot>()).get();
    }

    std::vector<Owner> m_all;
    std::vector<Slot*> m_Stack;
    Change m_ActionOnGet;
    Change m_ActionOnRelease;
    int m_dropped = 0;
};

/// Global pool of lists of T. Lists are cleared on release; do not use them afterwards.
template <class T>
struct ListPool
{
    static std::vector<T>* Get() { return s_ListPool().Get(); }
    static void Release(std::vector<T>* list) { s_ListPool().Release(list); }
    static ObjectPool<std::vector<T>>& s_ListPool()
    {
        static ObjectPool<std::vector<T>> pool({}, [](std::vector<T>& list) { list.clear(); });
        return pool;
    }
};

template <class K, class V>
struct DictionaryPool
{
    using Dictionary = std::unordered_map<K, V>;
    static Dictionary* Get() { return s_DicPool().Get(); }
    static void Release(Dictionary* dictionary) { s_DicPool().Release(dictionary); }
    static ObjectPool<Dictionary>& s_DicPool()
    {
        static ObjectPool<Dictionary> pool({}, [](Dictionary& dictionary) { dictionary.clear(); });
        return pool;
    }
};

template <class T>
struct Pool
{
    static T* Get() { return s_ObjectPool().Get(); }
    static void Release(T* element) { s_ObjectPool().Release(element); }
    static ObjectPool<T>& s_ObjectPool()
    {
        static ObjectPool<T> pool;
        return pool;
    }
};

/// Pooled list for the duration of a block.
template <class T>
class PooledList
{
public:
    PooledList() : m_list(ListPool<T>::Get()) {}
    ~PooledList() { ListPool<T>::Release(m_list); }
    PooledList(const PooledList&) = delete;

    std::vector<T>& operator*() const { return *m_list; }
    std::vector<T>* operator->() const { return m_list; }

private:
    std::vector<T>* m_list;
};

#pragma once

#include <atomic>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <type_traits>
#include <typeinfo>
#include <utility>

class Class;
class Counted;
template <class T>
class ClassBuilder;

/// Declares the class record and gives the registration access to private members.
#define REGISTERED(Type)                                                                                     \
public:                                                                                                      \
    static const Class& StaticClass();                                                                       \
    const Class& classRecord() const override                                                                \
    {                                                                                                        \
        return StaticClass();                                                                                \
    }                                                                                                        \
                                                                                                             \
private:                                                                                                     \
    friend class ::ClassBuilder<Type>;                                                                       \
    static void DescribeClass(ClassBuilder<Type>& c);

/// Declares the record of a value type: scripts get copies.
#define REGISTERED_VALUE(Type)                                                                               \
    static const Class& StaticClass();                                                                       \
    static void DescribeClass(ClassBuilder<Type>& c);

/// Declares the record of an enumeration, in the header after it and outside all namespaces.
#define ENUMERATION(Type)                                                                                    \
    template <>                                                                                              \
    const Class& ClassOf<Type>();

/// Exists while listeners or scripts are being called. They may drop the last reference to the object whose code called
/// them, or to one further up the stack, so the memory of what is released meanwhile lasts until the frame's end. Only
/// objects that have seen no call begin go at once: a script may make and drop any number of them.
class CallInProgress
{
public:
    CallInProgress() { ++s_depth, ++s_begun; }
    ~CallInProgress() { --s_depth; }
    CallInProgress(const CallInProgress&) = delete;

    static bool any() { return s_depth > 0; }
    /// Number of calls begun so far on this thread.
    static std::uint64_t begun() { return s_begun; }
    /// Whether code that has called out may be at work in an object that was made when so many had begun.
    static bool MayUse(std::uint64_t madeAt) { return any() && madeAt != s_begun; }

private:
    static inline constinit thread_local int s_depth = 0;
    static inline constinit thread_local std::uint64_t s_begun = 0;
};

/// Control block with the strong and weak reference counts. It outlives its object while references to it are left,
/// which then read as null.
struct Handle
{
    Counted* object;
    std::atomic<int> strong{1};
    std::atomic<int> weak{1}; ///< one for all strong references together
    std::uint64_t madeAt = CallInProgress::begun();

    void Retain() { strong.fetch_add(1, std::memory_order_relaxed); }
    void Release()
    {
        if (strong.fetch_sub(1, std::memory_order_acq_rel) == 1)
            LastReleased();
    }
    void RetainWeak() { weak.fetch_add(1, std::memory_order_relaxed); }
    void ReleaseWeak()
    {
        if (weak.fetch_sub(1, std::memory_order_acq_rel) == 1)
            delete this;
    }
    /// Takes a strong reference unless the last one has gone already.
    bool TryRetain();

private:
    void LastReleased();
};

/// Base of all reference-counted objects: scene objects, components, assets and plain shared objects.
///
/// An object is born with one reference, which `New` hands to the caller. Scene objects and components
/// keep theirs until they are destroyed; all others go with the last `Ref`. References may be copied and
/// dropped on any thread; everything else about it belongs to the main thread, where it also ends.
class Counted
{
public:
    REGISTERED_VALUE(Counted)

    Counted() : m_handle(new Handle{this}) {}
    Counted(const Counted&) : Counted() {}
    Counted& operator=(const Counted&) { return *this; }
    virtual ~Counted();

    virtual const Class& classRecord() const { return StaticClass(); }
    /// True once references read as null; the memory is freed at the end of the frame.
    bool destroyed() const { return m_handle->object != this; }
    Handle* handle() const { return m_handle; }

    /// Makes every reference read as null now. The owner frees the memory later.
    void Expire() { m_handle->object = nullptr; }

protected:
    /// Takes over the references to another object, as a transform does when it changes its type.
    void TakeReferences(Counted& from);

private:
    Handle* m_handle;
};

namespace detail
{
template <class T>
T* Target(Handle* handle)
{
    if (!handle || !handle->object)
        return nullptr;
    if constexpr (std::is_base_of_v<Counted, T>)
        return static_cast<T*>(handle->object);
    else
        return dynamic_cast<T*>(handle->object); // an interface
}

[[noreturn, gnu::cold]] void ThrowNullDereference(const std::type_info& type);

template <class T>
T* Living(T* object)
{
    if (!object) [[unlikely]]
        ThrowNullDereference(typeid(T));
    return object;
}

template <class T>
Handle* HandleOf(T* object)
{
    if (!object)
        return nullptr;
    if constexpr (std::is_base_of_v<Counted, T>)
        return object->handle();
    else
        return dynamic_cast<const Counted*>(object)->handle();
}
} // namespace detail

/// Strong reference, which reads as null from the moment its object is destroyed. It keeps plain objects and
/// run-time assets alive; scene objects and components live and die with their scene. Dereferencing null
/// throws, which ends the running callback, not the program: scripts may set any reference to null.
template <class T>
class Ref
{
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : m_handle(detail::HandleOf(object)) { Retain(); }
    Ref(const Ref& other) : m_handle(other.m_handle) { Retain(); }
    Ref(Ref&& other) noexcept : m_handle(std::exchange(other.m_handle, nullptr)) {}
    template <class U>
    requires(!std::same_as<U, T> && std::convertible_to<U*, T*>) Ref(const Ref<U>& other)
        : m_handle(other.handle())
    {
        Retain();
    }
    ~Ref() { Drop(); }

    Ref& operator=(Ref other) noexcept
    {
        std::swap(m_handle, other.m_handle);
        return *this;
    }

    T* get() const { return detail::Target<T>(m_handle); }
    T* operator->() const { return detail::Living(get()); }
    T& operator*() const { return *detail::Living(get()); }
    explicit operator bool() const { return m_handle && m_handle->object; }
    operator T*() const { return get(); }

    /// Control block, also of a destroyed object.
    Handle* handle() const { return m_handle; }

    /// Takes over a reference that the caller has counted.
    static Ref Adopt(Handle* handle)
    {
        Ref ref;
        ref.m_handle = handle;
        return ref;
    }

    template <class U>
    friend bool operator==(const Ref& a, const Ref<U>& b)
    {
        return a.Living() == b.Living();
    }
    // Takes the pointer without conversion, which would compete with the one from Ref to T*.
    template <class U>
    requires std::convertible_to<U*, const T*>
    friend bool operator==(const Ref& a, U* b) { return a.Living() == detail::HandleOf<const T>(b); }
    friend bool operator==(const Ref& a, std::nullptr_t) { return !a; }
    /// Order for maps, which stays the same when an object is destroyed.
    friend bool operator<(const Ref& a, const Ref& b) { return std::less<Handle*>()(a.m_handle, b.m_handle); }

    Handle* Living() const { return *this ? m_handle : nullptr; }

private:
    void Retain()
    {
        if (m_handle)
            m_handle->Retain();
    }
    void Drop()
    {
        if (m_handle)
            m_handle->Release();
    }

    Handle* m_handle = nullptr;
};

/// Weak reference: does not keep its object alive. For members that point back to their owner.
template <class T>
class Weak
{
public:
    Weak() = default;
    Weak(std::nullptr_t) {}
    Weak(T* object) : m_handle(detail::HandleOf(object)) { Retain(); }
    template <class U>
    requires std::convertible_to<U*, T*> Weak(const Ref<U>& other) : m_handle(other.handle()) { Retain(); }
    Weak(const Weak& other) : m_handle(other.m_handle) { Retain(); }
    Weak(Weak&& other) noexcept : m_handle(std::exchange(other.m_handle, nullptr)) {}
    ~Weak()
    {
        if (m_handle)
            m_handle->ReleaseWeak();
    }
    Weak& operator=(Weak other) noexcept
    {
        std::swap(m_handle, other.m_handle);
        return *this;
    }

    /// Main thread only. On other threads the object may end between test and use; take a `Lock` there.
    T* get() const { return detail::Target<T>(m_handle); }
    T* operator->() const { return detail::Living(get()); }
    T& operator*() const { return *detail::Living(get()); }
    explicit operator bool() const { return m_handle && m_handle->object; }
    operator T*() const { return get(); }
    /// True for an object that was destroyed, false for a reference that was never set.
    bool isGone() const { return m_handle && !m_handle->object; }

    /// Strong reference, or null when the object is gone.
    Ref<T> Lock() const { return m_handle && m_handle->TryRetain() ? Ref<T>::Adopt(m_handle) : Ref<T>(); }

private:
    void Retain()
    {
        if (m_handle)
            m_handle->RetainWeak();
    }

    Handle* m_handle = nullptr;
};

/// Creates a plain object or run-time asset that lives as long as references to it.
template <class T, class... Args>
Ref<T> New(Args&&... args)
{
    return Ref<T>::Adopt((new T(std::forward<Args>(args)...))->handle());
}

/// Hash of the control block, which stays the same when the object is destroyed.
template <class T>
struct std::hash<Ref<T>>
{
    std::size_t operator()(const Ref<T>& ref) const { return std::hash<void*>()(ref.handle()); }
};

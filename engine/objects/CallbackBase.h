#pragma once

#include "engine/objects/Ref.h"

#include <memory>
#include <unordered_map>
#include <vector>

struct Type;

/// Script function as the program sees it. A call after its script state has closed does nothing.
class ScriptFunction : public Counted
{
    REGISTERED(ScriptFunction)

public:
    /// `types` lists the result's type, then those of the arguments. Constructs the result.
    virtual void Call(const Type* const* types, int count, void* const* arguments, void* result) = 0;
    virtual bool closed() const = 0;
};

/// Listener of a callback; `Callback` knows its arguments.
class CallbackListener : public Counted
{
public:
    /// Whether its owner has ended. Such a listener is skipped, and removed later.
    virtual bool gone() const { return false; }
    /// True for listeners with the same target and method, so that they can be removed.
    virtual bool Equals(const CallbackListener& other) const { return this == &other; }
    /// Hash key: the same for equal listeners.
    virtual const void* key() const { return this; }
    virtual Ref<ScriptFunction> scriptFunction() const { return nullptr; }
};

/// Base of callbacks: the listeners in the order added, independent of their arguments.
class CallbackBase
{
public:
    CallbackBase() = default;
    /// Copies the listeners; later changes do not affect the other callback.
    CallbackBase(const CallbackBase& other) { Add(other); }
    CallbackBase(CallbackBase&&) noexcept = default;
    ~CallbackBase() = default;
    CallbackBase& operator=(const CallbackBase& other) { return *this = CallbackBase(other); }
    /// A call in progress skips the old listeners.
    CallbackBase& operator=(CallbackBase&& other) noexcept;

    void Add(Ref<CallbackListener> listener);
    void Add(const CallbackBase& other);
    /// Removes the last equal listener, if there is one.
    void Remove(const CallbackListener& like);
    void Remove(const CallbackBase& other);
    void Clear();

    bool empty() const;
    explicit operator bool() const { return !empty(); }

    /// The script function if it is the only listener, otherwise null.
    Ref<ScriptFunction> single() const;
    /// Appends the script functions to the list; false when there are other listeners too.
    bool ScriptFunctions(std::vector<Ref<ScriptFunction>>& list) const;

protected:
    /// Outlives the callback during a call, since a listener may destroy the callback's owner.
    struct List : Counted
    {
        using Places = std::unordered_map<const void*, std::vector<std::size_t>>;

        std::vector<Ref<CallbackListener>> entries; ///< removed ones may be null until the list is compacted
        std::unique_ptr<Places> places;             ///< by key, in order; only for lists with many changes
        std::size_t gaps = 0;
        int walking = 0;

        void Add(Ref<CallbackListener> listener);
        /// Removes and returns the last equal listener.
        Ref<CallbackListener> Take(const CallbackListener& like);
        void Tidy();

    private:
        Ref<CallbackListener> TakeAt(std::size_t place);
    };

    /// Iterates over the listeners that were there when the call began.
    class Walk
    {
    public:
        explicit Walk(const CallbackBase& of);
        ~Walk();
        Walk(const Walk&) = delete;
        /// Null at the end.
        CallbackListener* Next();

    private:
        CallInProgress m_call;
        Ref<List> m_list;
        Ref<CallbackListener> m_now;
        std::size_t m_next = 0, m_end = 0;
    };

private:
    Ref<List> m_list;
};

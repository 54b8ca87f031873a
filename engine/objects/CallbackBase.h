#pragma once

#include "engine/objects/Ref.h"

#include <memory>
#include <unordered_map>
#include <vector>

struct Type;

/// A function of the scripts, as the program sees it. Calling one whose state has closed does nothing.
class ScriptFunction : public Counted
{
    REGISTERED(ScriptFunction)

public:
    /// `types` lists the result's type, then the arguments'. Constructs the result.
    virtual void Call(const Type* const* types, int count, void* const* arguments, void* result) = 0;
    virtual bool closed() const = 0;
};

/// One entry of a callback; `Callback` knows how to call it.
class CallbackListener : public Counted
{
public:
    /// Its target has ended: it is passed over, and forgotten sooner or later.
    virtual bool gone() const { return false; }
    /// Listeners of the same target and method are equal, so that they can be removed again.
    virtual bool Equals(const CallbackListener& other) const { return this == &other; }
    /// The same for equal ones, by which they are found among many.
    virtual const void* key() const { return this; }
    virtual Ref<ScriptFunction> scriptFunction() const { return nullptr; }
};

/// The listeners of a callback in the order added, whatever their arguments are.
class CallbackBase
{
public:
    CallbackBase() = default;
    /// Copies have the same listeners now and go their own ways afterwards.
    CallbackBase(const CallbackBase& other) { Add(other); }
    CallbackBase(CallbackBase&&) noexcept = default;
    ~CallbackBase() = default;
    CallbackBase& operator=(const CallbackBase& other) { return *this = CallbackBase(other); }
    /// A call on its way skips what was there before.
    CallbackBase& operator=(CallbackBase&& other) noexcept;

    void Add(Ref<CallbackListener> listener);
    void Add(const CallbackBase& other);
    /// Removes the last equal one, if there is any.
    void Remove(const CallbackListener& like);
    void Remove(const CallbackBase& other);
    void Clear();

    bool empty() const;
    explicit operator bool() const { return !empty(); }

    /// The script function when it is the only listener.
    Ref<ScriptFunction> single() const;
    /// Adds the script functions to the list; false when there are other listeners too.
    bool ScriptFunctions(std::vector<Ref<ScriptFunction>>& list) const;

protected:
    /// Outlives the callback while it is being called, since a listener may end the callback's owner.
    struct List : Counted
    {
        using Places = std::unordered_map<const void*, std::vector<std::size_t>>;

        std::vector<Ref<CallbackListener>> entries; ///< removed ones may be none until the list is tidied
        std::unique_ptr<Places> places;             ///< by key, in order; only where many come and go
        std::size_t gaps = 0;
        int walking = 0;

        void Add(Ref<CallbackListener> listener);
        /// Takes out the last equal one.
        Ref<CallbackListener> Take(const CallbackListener& like);
        void Tidy();

    private:
        Ref<CallbackListener> TakeAt(std::size_t place);
    };

    /// One call on its way: steps through the listeners that were there when it began.
    class Walk
    {
    public:
        explicit Walk(const CallbackBase& of);
        ~Walk();
        Walk(const Walk&) = delete;
        /// None at the end.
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

#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Class.h"

/// Listener set in content: an operation of an object, with at most one fixed argument.
struct ContentListener
{
    Ref<Counted> target;
    std::string operation;
    /// Only the one that the operation's parameter needs is used.
    std::string text;
    double number = 0;
    Ref<Counted> object;

    REGISTERED_VALUE(ContentListener)

    void Call() const;
};

/// Callback that is an object of its own, to which content can add listeners too.
class EventBase : public Counted
{
    REGISTERED(EventBase)

public:
    std::vector<ContentListener> contentListeners;

    int contentListenerCount() const { return static_cast<int>(contentListeners.size()); }
    /// Listeners added at run time, independent of their arguments.
    virtual CallbackBase& callback() = 0;
    virtual const CallbackOps& callbackOps() const = 0;
    virtual void InvokeWith(void* const* arguments) = 0;

protected:
    void CallContent() const;
};

template <class... A>
class Event final : public EventBase
{
public:
    Action<A...> listeners; ///< added at run time

    template <class... L>
    void AddListener(L&&... listener)
    {
        listeners.Add(std::forward<L>(listener)...);
    }
    template <class... L>
    void RemoveListener(L&&... listener)
    {
        listeners.Remove(std::forward<L>(listener)...);
    }
    /// Removes the listeners added at run time; those set in content stay.
    void RemoveAllListeners() { listeners.Clear(); }
    /// Calls all listeners. An exception ends only the listener that threw it.
    void Invoke(A... arguments)
    {
        Ref<Event> self(this);
        CallContent();
        listeners.Raise(arguments...);
    }

    CallbackBase& callback() override { return listeners; }
    const CallbackOps& callbackOps() const override { return TypeInfo<Action<A...>>::ops; }
    void InvokeWith([[maybe_unused]] void* const* arguments) override
    {
        [&]<std::size_t... I>(std::index_sequence<I...>)
        {
            Invoke(*static_cast<std::remove_cvref_t<A>*>(arguments[I])...);
        }
        (std::index_sequence_for<A...>());
    }
};

/// Type records of events, one for each signature, so that events fit only fields of the same signature.
template <class... A>
struct TypeInfo<Ref<Event<A...>>>
{
    static constexpr Type type = []
    {
        Type made = detail::MakeType<Ref<Event<A...>>>(Kind::Reference, &ClassOf<EventBase>);
        made.callback = &TypeInfo<Action<A...>>::ops;
        return made;
    }();
};

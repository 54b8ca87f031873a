#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Class.h"

/// A listener set in content: an operation of an object, with at most one fixed argument.
struct ContentListener
{
    Ref<Counted> target;
    std::string operation;
    /// One of these stands for the argument; which one, the operation's parameter tells.
    std::string text;
    double number = 0;
    Ref<Counted> object;

    REGISTERED_VALUE(ContentListener)

    void Call() const;
};

/// A callback that is an object of its own, to which content can add listeners too.
class EventBase : public Counted
{
    REGISTERED(EventBase)

public:
    std::vector<ContentListener> contentListeners;

    int contentListenerCount() const { return static_cast<int>(contentListeners.size()); }
    /// The run-time listeners, and how to handle them without knowing their arguments.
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
    Action<A...> listeners; ///< those added at run time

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
    /// Those set in content stay.
    void RemoveAllListeners() { listeners.Clear(); }
    /// An error ends the listener that it came from, and the next one runs.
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

/// Events of one signature only fit fields of that signature; the type says which.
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

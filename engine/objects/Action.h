#pragma once

#include "engine/objects/Type.h"

#include <exception>
#include <functional>

/// A function of the scripts, as the program sees it. Calling one whose state has closed does nothing.
class ScriptFunction : public Counted
{
    REGISTERED(ScriptFunction)

public:
    /// `types` lists the result's type, then the arguments'. Constructs the result.
    virtual void Call(const Type* const* types, int count, void* const* arguments, void* result) = 0;
    virtual bool closed() const = 0;
};

/// Where guarded calls report what a listener threw. The client sets its logger here.
void SetCallbackErrorHandler(std::function<void(const std::exception&)> handler);
void ReportCallbackError(const std::exception& error);

namespace detail
{
template <class R, class... A>
class Listener : public Counted
{
public:
    virtual R Call(A... arguments) = 0;
    virtual bool gone() const { return false; }
    /// Listeners of the same target and method are equal, so that they can be removed again.
    virtual bool Equals(const Listener& other) const { return this == &other; }
};

template <class F, class R, class... A>
class FunctorListener final : public Listener<R, A...>
{
public:
    explicit FunctorListener(F functor) : m_functor(std::move(functor)) {}
    R Call(A... arguments) override { return m_functor(std::forward<A>(arguments)...); }

private:
    F m_functor;
};

template <class R, class... A>
class FunctionListener final : public Listener<R, A...>
{
public:
    explicit FunctionListener(R (*function)(A...)) : m_function(function) {}
    R Call(A... arguments) override { return m_function(std::forward<A>(arguments)...); }
    bool Equals(const Listener<R, A...>& other) const override
    {
        auto same = dynamic_cast<const FunctionListener*>(&other);
        return same && same->m_function == m_function;
    }

private:
    R (*m_function)(A...);
};

template <class T, class R, class... A>
class MethodListener final : public Listener<R, A...>
{
public:
    using Method = R (T::*)(A...);

    MethodListener(T* target, Method method) : m_target(target), m_method(method) {}
    R Call(A... arguments) override { return (m_target.get()->*m_method)(std::forward<A>(arguments)...); }
    bool gone() const override { return !m_target; }
    bool Equals(const Listener<R, A...>& other) const override
    {
        auto same = dynamic_cast<const MethodListener*>(&other);
        return same && same->m_target == m_target && same->m_method == m_method;
    }

private:
    Ref<T> m_target;
    Method m_method;
};

template <class R, class... A>
class ScriptListener final : public Listener<R, A...>
{
public:
    static constexpr const Type* types[] = {&TypeOf<R>(), &TypeOf<A>()...};

    explicit ScriptListener(Ref<ScriptFunction> function) : m_function(std::move(function)) {}
    R Call(A... arguments) override
    {
        void* pointers[] = {const_cast<void*>(static_cast<const void*>(&arguments))..., nullptr};
        if constexpr (std::is_void_v<R>)
            m_function->Call(types, sizeof...(A), pointers, nullptr);
        else
        {
            R result{};
            m_function->Call(types, sizeof...(A), pointers, &result);
            return result;
        }
    }
    bool gone() const override { return m_function->closed(); }
    bool Equals(const Listener<R, A...>& other) const override
    {
        auto same = dynamic_cast<const ScriptListener*>(&other);
        return same && same->m_function == m_function;
    }
    const Ref<ScriptFunction>& function() const { return m_function; }

private:
    Ref<ScriptFunction> m_function;
};
} // namespace detail

/// A callback with any number of listeners, called in the order added. It may change while it runs:
/// what is added waits for the next call, what is removed is skipped. With a result, the last
/// listener's counts. Holds functions, methods and script functions alike.
template <class R, class... A>
class Callback
{
    using Listener = detail::Listener<R, A...>;

public:
    Callback() = default;
    template <class F>
    requires std::is_invocable_r_v<R, F&, A...> &&
        (!std::is_base_of_v<Callback, std::remove_cvref_t<F>>)Callback(F&& functor)
    {
        Add(std::forward<F>(functor));
    }
    template <class T>
    Callback(T* target, R (T::*method)(A...))
    {
        Add(target, method);
    }
    explicit Callback(Ref<ScriptFunction> function) { Add(std::move(function)); }
    /// Copies have the same listeners now and go their own ways afterwards.
    Callback(const Callback& other) { *this = other; }
    Callback(Callback&&) noexcept = default;
    Callback& operator=(Callback&&) noexcept = default;
    Callback& operator=(const Callback& other)
    {
        if (this == &other)
            return *this;
        m_list = other.empty() ? nullptr : New<List>();
        if (m_list)
            for (const Ref<Listener>& entry : other.m_list->entries)
                if (entry)
                    m_list->entries.push_back(entry);
        return *this;
    }
    Callback& operator=(std::nullptr_t)
    {
        Clear();
        return *this;
    }

    template <class F>
    requires std::is_invocable_r_v<R, F&, A...> &&
        (!std::is_base_of_v<Callback, std::remove_cvref_t<F>>)void Add(F&& functor)
    {
        using Functor = std::remove_cvref_t<F>;
        if constexpr (std::is_convertible_v<Functor, R (*)(A...)> && std::is_pointer_v<std::decay_t<F>>)
            Add(Ref<Listener>(New<detail::FunctionListener<R, A...>>(functor)));
        else
            Add(Ref<Listener>(New<detail::FunctorListener<Functor, R, A...>>(std::forward<F>(functor))));
    }
    template <class T>
    void Add(T* target, R (T::*method)(A...))
    {
        Add(Ref<Listener>(New<detail::MethodListener<T, R, A...>>(target, method)));
    }
    void Add(Ref<ScriptFunction> function)
    {
        if (function)
            Add(Ref<Listener>(New<detail::ScriptListener<R, A...>>(std::move(function))));
    }
    /// All listeners of the other one.
    void Add(const Callback& other)
    {
        if (other.m_list)
            for (const auto& entry : std::vector(other.m_list->entries))
                if (entry)
                    Add(entry);
    }

    /// Removes the last equal one, if there is any.
    template <class T>
    void Remove(T* target, R (T::*method)(A...))
    {
        Remove(detail::MethodListener<T, R, A...>(target, method));
    }
    void Remove(R (*function)(A...)) { Remove(detail::FunctionListener<R, A...>(function)); }
    void Remove(Ref<ScriptFunction> function)
    {
        Remove(detail::ScriptListener<R, A...>(std::move(function)));
    }
    void Remove(const Callback& other)
    {
        if (other.m_list)
            for (const auto& entry : std::vector(other.m_list->entries))
                if (entry)
                    Remove(*entry);
    }

    void Clear()
    {
        if (m_list)
            for (auto& entry : m_list->entries)
                entry = nullptr;
        m_list = nullptr;
    }

    bool empty() const
    {
        if (m_list)
            for (const auto& entry : m_list->entries)
                if (entry && !entry->gone())
                    return false;
        return true;
    }
    explicit operator bool() const { return !empty(); }

    /// An error of a listener reaches the caller.
    R operator()(A... arguments) const
    {
        return Walk([&](Listener& listener) -> R { return listener.Call(arguments...); });
    }

    /// Each listener's error goes to the handler, and the next one runs.
    R Raise(A... arguments) const
    {
        return Walk(
            [&](Listener& listener) -> R
            {
                try
                {
                    return listener.Call(arguments...);
                }
                catch (const std::exception& error)
                {
                    ReportCallbackError(error);
                    return R();
                }
            });
    }

    /// The script function when it is the only listener.
    Ref<ScriptFunction> single() const
    {
        if (!m_list || m_list->entries.size() != 1)
            return nullptr;
        auto only = dynamic_cast<detail::ScriptListener<R, A...>*>(m_list->entries[0].get());
        return only ? only->function() : nullptr;
    }

    /// Adds the script functions to the list; false when there are other listeners too.
    bool ScriptFunctions(std::vector<Ref<ScriptFunction>>& list) const
    {
        bool all = true;
        if (!m_list)
            return true;
        for (const auto& entry : m_list->entries)
        {
            if (auto script = dynamic_cast<detail::ScriptListener<R, A...>*>(entry.get()))
                list.push_back(script->function());
            else
                all = all && !entry;
        }
        return all;
    }

private:
    /// Outlives the callback while it is being called, since a listener may end the callback's owner.
    struct List : Counted
    {
        std::vector<Ref<Listener>> entries; ///< removed ones are none while the list is being walked
        int walking = 0;
    };

    void Add(Ref<Listener> listener)
    {
        if (!m_list)
            m_list = New<List>();
        m_list->entries.push_back(std::move(listener));
    }

    void Remove(const Listener& like)
    {
        if (!m_list)
            return;
        auto& entries = m_list->entries;
        for (std::size_t i = entries.size(); i-- > 0;)
        {
            if (!entries[i] || !entries[i]->Equals(like))
                continue;
            if (m_list->walking)
                entries[i] = nullptr;
            else
                entries.erase(entries.begin() + i);
            return;
        }
    }

    template <class F>
    R Walk(F&& call) const
    {
        if (!m_list)
            return R();
        struct Walking
        {
            Ref<List> list;
            explicit Walking(Ref<List> of) : list(std::move(of)) { ++list->walking; }
            ~Walking()
            {
                if (--list->walking == 0)
                    std::erase_if(list->entries, [](const Ref<Listener>& entry) { return !entry; });
            }
        } guard(m_list);

        List& list = *guard.list;
        std::size_t count = list.entries.size();
        if constexpr (std::is_void_v<R>)
        {
            for (std::size_t i = 0; i < count; ++i)
                if (Ref<Listener> listener = list.entries[i]; listener && !listener->gone())
                    call(*listener);
        }
        else
        {
            R result{};
            for (std::size_t i = 0; i < count; ++i)
                if (Ref<Listener> listener = list.entries[i]; listener && !listener->gone())
                    result = call(*listener);
            return result;
        }
    }

    Ref<List> m_list;
};

template <class... A>
using Action = Callback<void, A...>;

template <class R, class... A>
struct TypeInfo<Callback<R, A...>>
{
    using Field = Callback<R, A...>;
    static constexpr CallbackOps ops{
        [](void* callback, Ref<ScriptFunction> function)
        { *static_cast<Field*>(callback) = function ? Field(std::move(function)) : Field(); },
        [](const void* callback) { return static_cast<const Field*>(callback)->empty(); },
        [](const void* callback) { return static_cast<const Field*>(callback)->single(); },
        detail::ScriptListener<R, A...>::types,
        sizeof...(A),
        [](const void* callback, [[maybe_unused]] void* const* arguments, [[maybe_unused]] void* result)
        {
            [&]<std::size_t... I>(std::index_sequence<I...>)
            {
                auto& field = *static_cast<const Field*>(callback);
                if constexpr (std::is_void_v<R>)
                    field(*static_cast<std::remove_cvref_t<A>*>(arguments[I])...);
                else
                    new (result) R(field(*static_cast<std::remove_cvref_t<A>*>(arguments[I])...));
            }
            (std::index_sequence_for<A...>());
        },
        [](void* callback, Ref<ScriptFunction> function)
        { static_cast<Field*>(callback)->Add(std::move(function)); },
        [](void* callback, Ref<ScriptFunction> function)
        { static_cast<Field*>(callback)->Remove(std::move(function)); },
        [](const void* callback, std::vector<Ref<ScriptFunction>>& list)
        { return static_cast<const Field*>(callback)->ScriptFunctions(list); },
        [](void* callback, const void* other)
        { static_cast<Field*>(callback)->Add(*static_cast<const Field*>(other)); },
        [](void* callback, const void* other)
        { static_cast<Field*>(callback)->Remove(*static_cast<const Field*>(other)); }};
    static constexpr Type type = []
    {
        Type made = detail::MakeType<Field>(Kind::Callback);
        made.callback = &ops;
        return made;
    }();
};

#pragma once

#include "engine/objects/CallbackBase.h"
#include "engine/objects/Type.h"

#include <exception>
#include <functional>

/// Sets the handler for exceptions that listeners throw in guarded calls.
void SetCallbackErrorHandler(std::function<void(const std::exception&)> handler);
void ReportCallbackError(const std::exception& error);

namespace detail
{
template <class R, class... A>
class TypedListener : public CallbackListener
{
public:
    virtual R Call(A... arguments) = 0;
};

template <class F, class R, class... A>
class FunctorListener final : public TypedListener<R, A...>
{
public:
    explicit FunctorListener(F functor) : m_functor(std::move(functor)) {}
    R Call(A... arguments) override { return m_functor(std::forward<A>(arguments)...); }

private:
    F m_functor;
};

template <class R, class... A>
class FunctionListener final : public TypedListener<R, A...>
{
public:
    explicit FunctionListener(R (*function)(A...)) : m_function(function) {}
    R Call(A... arguments) override { return m_function(std::forward<A>(arguments)...); }
    bool Equals(const CallbackListener& other) const override
    {
        auto same = dynamic_cast<const FunctionListener*>(&other);
        return same && same->m_function == m_function;
    }
    const void* key() const override { return reinterpret_cast<const void*>(m_function); }

private:
    R (*m_function)(A...);
};

template <class T, class R, class... A>
class MethodListener final : public TypedListener<R, A...>
{
public:
    using Method = R (T::*)(A...);

    MethodListener(T* target, Method method) : m_target(target), m_method(method) {}
    R Call(A... arguments) override { return (m_target.get()->*m_method)(std::forward<A>(arguments)...); }
    bool gone() const override { return !m_target; }
    bool Equals(const CallbackListener& other) const override
    {
        auto same = dynamic_cast<const MethodListener*>(&other);
        return same && same->m_target.handle() == m_target.handle() && same->m_method == m_method;
    }
    const void* key() const override { return m_target.handle(); }

private:
    Ref<T> m_target;
    Method m_method;
};

/// Function that lapses with its owner, such as a lambda that uses `this`.
template <class F, class R, class... A>
class OwnedListener final : public TypedListener<R, A...>
{
public:
    OwnedListener(Counted* owner, F functor) : m_owner(owner), m_functor(std::move(functor)) {}
    R Call(A... arguments) override { return m_functor(std::forward<A>(arguments)...); }
    bool gone() const override { return !m_owner; }

private:
    Weak<Counted> m_owner;
    F m_functor;
};

template <class R, class... A>
class ScriptListener final : public TypedListener<R, A...>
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
    bool Equals(const CallbackListener& other) const override { return other.scriptFunction() == m_function; }
    const void* key() const override { return m_function.handle(); }
    Ref<ScriptFunction> scriptFunction() const override { return m_function; }

private:
    Ref<ScriptFunction> m_function;
};
} // namespace detail

/// Callback with any number of listeners, called in the order added. It may change during a call:
/// listeners added meanwhile wait for the next call, removed ones are skipped. The result is that of
/// the last listener. Takes functions, methods and script functions alike.
template <class R, class... A>
class Callback : public CallbackBase
{
    template <class F>
    static constexpr bool c_isFunctor =
        std::is_invocable_r_v<R, F&, A...> && !std::is_base_of_v<CallbackBase, std::remove_cvref_t<F>>;

public:
    Callback() = default;
    template <class F>
    requires c_isFunctor<F> Callback(F&& functor) { Add(std::forward<F>(functor)); }
    template <class T>
    Callback(std::type_identity_t<T>* target, R (T::*method)(A...))
    {
        Add(target, method);
    }
    /// Adds a function that lapses with its owner, since scripts can keep callbacks for longer than it lives:
    /// `onHit = Action<>(this, [this, phase] { Run(phase); })`, or `{this, &Stone::OnHit}` for members.
    template <class F>
    requires c_isFunctor<F>
    explicit Callback(Counted* owner, F&& functor) { Add(owner, std::forward<F>(functor)); }
    explicit Callback(Ref<ScriptFunction> function) { Add(std::move(function)); }
    Callback& operator=(std::nullptr_t)
    {
        Clear();
        return *this;
    }

    template <class F>
    requires c_isFunctor<F>
    void Add(F&& functor)
    {
        using Functor = std::decay_t<F>;
        if constexpr (std::is_same_v<Functor, R (*)(A...)>)
            AddListener<detail::FunctionListener<R, A...>>(functor);
        else
            AddListener<detail::FunctorListener<Functor, R, A...>>(std::forward<F>(functor));
    }
    template <class F>
    requires c_isFunctor<F>
    void Add(Counted* owner, F&& functor)
    {
        AddListener<detail::OwnedListener<std::decay_t<F>, R, A...>>(owner, std::forward<F>(functor));
    }
    template <class T>
    void Add(std::type_identity_t<T>* target, R (T::*method)(A...))
    {
        AddListener<detail::MethodListener<T, R, A...>>(target, method);
    }
    void Add(Ref<ScriptFunction> function)
    {
        CallbackBase::Add(TypeInfo<Callback>::ops.listener(std::move(function)));
    }
    /// Adds all listeners of the other callback.
    void Add(const Callback& other) { CallbackBase::Add(other); }

    /// Removes the last equal listener, if there is one.
    template <class T>
    void Remove(std::type_identity_t<T>* target, R (T::*method)(A...))
    {
        CallbackBase::Remove(detail::MethodListener<T, R, A...>(target, method));
    }
    void Remove(R (*function)(A...)) { CallbackBase::Remove(detail::FunctionListener<R, A...>(function)); }
    void Remove(Ref<ScriptFunction> function)
    {
        CallbackBase::Remove(detail::ScriptListener<R, A...>(std::move(function)));
    }
    void Remove(const Callback& other) { CallbackBase::Remove(other); }

    /// Calls all listeners; an exception reaches the caller.
    R operator()(A... arguments) const
    {
        return Each([&](Listener& listener) -> R { return listener.Call(arguments...); });
    }

    /// Calls all listeners; exceptions go to the error handler, and the next listener runs.
    R Raise(A... arguments) const
    {
        return Each(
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

private:
    using Listener = detail::TypedListener<R, A...>;

    template <class L, class... Parts>
    void AddListener(Parts&&... parts)
    {
        CallbackBase::Add(Ref<CallbackListener>(New<L>(std::forward<Parts>(parts)...)));
    }

    template <class F>
    R Each(F&& call) const
    {
        Walk walk(*this);
        if constexpr (std::is_void_v<R>)
        {
            while (CallbackListener* listener = walk.Next())
                call(static_cast<Listener&>(*listener));
        }
        else
        {
            R result{};
            while (CallbackListener* listener = walk.Next())
                result = call(static_cast<Listener&>(*listener));
            return result;
        }
    }
};

template <class... A>
using Action = Callback<void, A...>;

template <class R, class... A>
struct TypeInfo<Callback<R, A...>>
{
    static constexpr CallbackOps ops{
        detail::ScriptListener<R, A...>::types, sizeof...(A),
        [](Ref<ScriptFunction> function) -> Ref<CallbackListener>
        { return function ? New<detail::ScriptListener<R, A...>>(std::move(function)) : nullptr; },
        [](const CallbackBase& callback, [[maybe_unused]] void* const* arguments,
           [[maybe_unused]] void* result)
        {
            [&]<std::size_t... I>(std::index_sequence<I...>)
            {
                auto& field = static_cast<const Callback<R, A...>&>(callback);
                if constexpr (std::is_void_v<R>)
                    field(*static_cast<std::remove_cvref_t<A>*>(arguments[I])...);
                else
                    new (result) R(field(*static_cast<std::remove_cvref_t<A>*>(arguments[I])...));
            }
            (std::index_sequence_for<A...>());
        }};
    static constexpr Type type = []
    {
        Type made = detail::MakeType<Callback<R, A...>>(Kind::Callback);
        made.callback = &ops;
        return made;
    }();
};

#pragma once

#include <concepts>
#include <memory>
#include <type_traits>
#include <utility>

namespace detail
{
/// List of all states of the program, so that they return to their defaults together.
class StateLink
{
public:
    StateLink(const StateLink&) = delete;
    StateLink& operator=(const StateLink&) = delete;

    static void ResetAll();

protected:
    explicit StateLink(void (*reset)(StateLink&)) : m_reset(reset), m_next(std::exchange(s_first, this)) {}
    ~StateLink() = default;

private:
    // Constant-initialised, since the order between source files is not known.
    static constinit StateLink* s_first;

    void (*m_reset)(StateLink&);
    StateLink* m_next;
};

/// Numbers, enumerations and pointers, from which no class can derive.
template <class T>
struct PlainState
{
    T value{};

    PlainState() = default;
    explicit PlainState(T initial) : value(initial) {}

    operator T&() { return value; }
    operator const T&() const { return value; }
    T operator->() const requires std::is_pointer_v<T> { return value; }
    T& operator+=(T more) requires std::is_arithmetic_v<T> { return value += more; }
    T& operator-=(T less) requires std::is_arithmetic_v<T> { return value -= less; }
    T& operator|=(T more) requires std::is_integral_v<T> { return value |= more; }
};

template <class T>
using StateValue = std::conditional_t<std::is_class_v<T>, T, PlainState<T>>;
} // namespace detail

/// Static variable that returns to its default in `Frame::Reset`, as if the program had just started:
///
///     static inline State<int> retries = 3;
///     static inline State<Action<bool>> onAnswer;
///
/// Use it like the value itself. Values that persist from one start to the next stay plain static variables,
/// and so do those that another file sets before main. For static variables and the main thread only.
template <class T>
class State : public detail::StateValue<T>, private detail::StateLink
{
    using Value = detail::StateValue<T>;

public:
    State() : StateLink(&BackToNothing) {}

    template <class U>
    requires(std::constructible_from<T, U>&& std::copy_constructible<T> &&
             !std::same_as<std::remove_cvref_t<U>, State>) State(U&& initial)
        : Value(T(std::forward<U>(initial)))
        , StateLink(&BackToDefault)
        , m_default(stored())
    {
    }

    // Without this one, and with the default argument below, `= {}` means an empty value.
    State& operator=(const State&) requires(!std::same_as<T, T>);
    template <class U = T>
    requires std::is_assignable_v<T&, U> State& operator=(U&& value)
    {
        stored() = std::forward<U>(value);
        return *this;
    }

    /// Value by its own type, for templates and `?:`, which would see the state around it.
    T& stored()
    {
        if constexpr (std::is_class_v<T>)
            return *this;
        else
            return this->value;
    }
    const T& stored() const { return const_cast<State*>(this)->stored(); }

private:
    static void BackToNothing(StateLink& link)
    {
        T& value = static_cast<State&>(link).stored();
        if constexpr (std::is_move_assignable_v<T>)
            value = T();
        else // an atomic
            std::construct_at(&value);
    }
    static void BackToDefault(StateLink& link)
    {
        auto& state = static_cast<State&>(link);
        state.stored() = state.m_default;
    }

    T m_default{};
};

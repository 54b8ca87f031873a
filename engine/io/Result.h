#pragma once

#include <optional>
#include <string>
#include <utility>

/// Reason for a failure, in words fit for a log line.
struct Failure
{
    std::string reason;
};

/// Value of an operation that can fail, or the reason for the failure.
///
///     Result<std::string> text = Files::ReadText(path);
///     if (!text)
///         return Failure{text.error()};
///     Use(*text);
template <class T>
class [[nodiscard]] Result
{
public:
    Result(T value) : m_value(std::move(value)) {}
    Result(Failure failure) : m_error(std::move(failure.reason)) {}

    explicit operator bool() const { return m_value.has_value(); }
    T& operator*() & { return *m_value; }
    const T& operator*() const& { return *m_value; }
    T operator*() &&
    {
        return *std::move(m_value);
    } ///< by value, so that a loop may run over a call's result
    T* operator->() { return &*m_value; }
    const T* operator->() const { return &*m_value; }
    T ValueOr(T other) && { return m_value ? *std::move(m_value) : std::move(other); }

    const std::string& error() const { return m_error; } ///< empty when there is a value

private:
    std::optional<T> m_value;
    std::string m_error;
};

template <>
class [[nodiscard]] Result<void>
{
public:
    Result() = default;
    Result(Failure failure) : m_failed(true), m_error(std::move(failure.reason)) {}

    explicit operator bool() const { return !m_failed; }
    const std::string& error() const { return m_error; }

private:
    bool m_failed = false;
    std::string m_error;
};

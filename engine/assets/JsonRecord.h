#pragma once

#include "engine/io/Result.h"
#include "engine/objects/Class.h"

#include <string_view>
#include <type_traits>

// Registered records as JSON: the content fields under their names, those of the bases first.
// Enumerations are integers. Missing fields keep their defaults, keys without a field are
// ignored. Any other mismatch fails the whole read.

namespace detail
{
Result<void> ReadJson(std::string_view text, const Type& type, void* to);
Result<void> ReadJson(std::string_view text, Counted& to); ///< after an error the object is partly set
std::string WriteJson(const Type& type, const void* from, bool indented);
} // namespace detail

/// Reads into an existing object, which stays unchanged on an error.
Result<void> FromJson(std::string_view text, Counted& to);

/// Returns a value, or a new object for a reference-counted class.
template <class T>
auto FromJson(std::string_view text)
{
    if constexpr (std::is_base_of_v<Counted, T>)
    {
        Ref<T> object = New<T>();
        const Result<void> read = detail::ReadJson(text, *object);
        return read ? Result<Ref<T>>(std::move(object)) : Failure{read.error()};
    }
    else
    {
        T value{};
        const Result<void> read = detail::ReadJson(text, TypeOf<T>(), &value);
        return read ? Result<T>(std::move(value)) : Failure{read.error()};
    }
}

std::string ToJson(const Counted& object, bool indented = false);

template <class T>
requires(!std::is_base_of_v<Counted, T>) std::string ToJson(const T& value, bool indented = false)
{
    return detail::WriteJson(TypeOf<T>(), &value, indented);
}

#pragma once

#include "engine/io/Result.h"

#include <stdexcept>

/// Returns the value or throws the error, for calls that scripts make.
template <class T>
T OrThrow(Result<T> result)
{
    if (!result)
        throw std::runtime_error(result.error());
    if constexpr (!std::is_void_v<T>)
        return *std::move(result);
}

#pragma once

#include "engine/io/Result.h"
#include "engine/objects/Type.h"

/// Version of a bundle in the download cache: a file name and a hash of 32 hex digits.
struct CachedBundle
{
    std::string name;
    std::string hash;

    REGISTERED_VALUE(CachedBundle)

    /// Path in the cache; fails for names and hashes that could lead elsewhere.
    Result<std::string> path() const;
    bool isStored() const;
    /// Moves a downloaded file into the cache, if it is a bundle.
    Result<void> Store(const std::string& file) const;
};

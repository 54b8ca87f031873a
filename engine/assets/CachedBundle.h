#pragma once

#include "engine/io/Result.h"
#include "engine/objects/Type.h"

/// One version of a bundle in the store of downloaded ones: a file name and a hash of 32 hex digits.
struct CachedBundle
{
    std::string name;
    std::string hash;

    REGISTERED_VALUE(CachedBundle)

    /// Where it lies; fails for names and hashes that could lead elsewhere.
    Result<std::string> path() const;
    bool isStored() const;
    /// Keeps a downloaded file, if it is a bundle.
    Result<void> Store(const std::string& file) const;
};

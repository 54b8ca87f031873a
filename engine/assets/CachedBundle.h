#pragma once

#include "engine/io/Result.h"
#include "engine/objects/Type.h"

/// Version of a bundle in the download cache: a file name and the MD5 digest of the file.
struct CachedBundle
{
    std::string name;
    std::string hash;

    REGISTERED_VALUE(CachedBundle)

    /// Path in the cache; fails for names and hashes that could lead elsewhere.
    Result<std::string> path() const;
    bool isStored() const;
    /// Moves a downloaded file into the cache, if it is a bundle and has the right digest.
    Result<void> Store(const std::string& file, const std::string& digest) const;
};

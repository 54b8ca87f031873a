#pragma once

#include "engine/io/Result.h"

#include <cstdint>
#include <functional>
#include <string>

struct PackOptions
{
    std::string content; ///< the folder with the content files and their plan
    std::string output;  ///< what a content server gives out: bundles, file list, manifest, version record

    // What lies beside the program. Left out when there is no folder.
    std::string package;
    bool convertNames = false; ///< bundles lie there under other names
    std::int64_t mask = 0;     ///< its low byte masks theirs

    std::string drawn; ///< a folder that keeps what sketches became, for the next time; none keeps nothing

    std::function<void(const std::string& line)> warn; ///< gets what is likely a mistake but can be packed
};

/// Packs a content folder. Equal content gives equal files. On a fault nothing is written; it is told in one line
/// for each: file, place, reason.
Result<void> Pack(const PackOptions& options);

#pragma once

#include "engine/io/Result.h"

#include <string>
#include <vector>

/// File of a content folder, with its name in the bundle.
struct ContentFileName
{
    std::string path; ///< relative to the content folder
    std::string name;
};

namespace ContentFiles
{
/// Finds a file, or all below a folder, whose name ends in "/". Scripts are named by their dotted path,
/// scenes keep their folders, others only if wanted. Leaves out files of settings, which belong to others.
Result<std::vector<ContentFileName>> Find(const std::string& content, const std::string& entry,
                                          bool keepFolders = false);

/// Paths of all files below the folder, sorted.
Result<std::vector<std::string>> AllBelow(const std::string& folder);
} // namespace ContentFiles

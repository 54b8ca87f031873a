#pragma once

#include "engine/io/Result.h"

#include <string>
#include <vector>

/// A file of a content folder, and what its bundle calls it.
struct ContentFileName
{
    std::string path; ///< below the content folder
    std::string name;
};

namespace ContentFiles
{
/// The file, or all below a folder, whose name ends in "/". Scripts are called by their dotted path, scenes keep
/// their folders, others only do if wanted. Files of settings come with the file that they stand beside.
Result<std::vector<ContentFileName>> Find(const std::string& content, const std::string& entry,
                                          bool keepFolders = false);

/// Every file below the folder, by name.
Result<std::vector<std::string>> AllBelow(const std::string& folder);
} // namespace ContentFiles

#pragma once

#include "engine/io/Files.h"

/// What the program trusts at its next start: the package and copies of its files, downloaded bundles and their films,
/// file lists, version records, patches, the device's id, platforms' libraries and developers' scripts. Scripts may come
/// over a line that others hold, so they read these files but do not write them.
std::vector<Files::Protection> TrustedFiles();

/// End of a bundle's name. What a list names otherwise may be a script's work.
inline constexpr std::string_view c_bundleEnding = ".asset";

/// Whether the program itself writes this file of the content folder. No download may replace it, whatever a list says.
bool IsOwnRecord(const std::string& contentPath);

#pragma once

#include "engine/assets/AssetKinds.h"

/// Assets that are registered records, written as JSON. Where the extension does not determine the class, as
/// for ".asset", the file is {"type": name, "fields": {...}}; else it holds the fields alone.
namespace RecordFile
{
/// Checks the content and removes white space.
std::string Pack(const AssetFile& file, const Class* record);
AssetMaker Read(AssetFile file, const Class* record);
std::string Save(const Object& object, References& references, bool withType);

/// Class name in a file with a type; empty when it has none.
std::string TypeName(std::string_view content);
} // namespace RecordFile

#pragma once

#include "engine/assets/AssetKinds.h"

/// Assets that are registered records, authored as JSON. Where the extension does not tell the class, as for
/// ".asset", the file is {"type": name, "fields": {...}}; else it holds the fields alone.
namespace RecordFile
{
/// Checks the content and makes it compact.
std::string Pack(const AssetFile& file, const Class* record);
AssetMaker Read(AssetFile file, const Class* record);
std::string Save(const Object& object, References& references, bool withType);

/// The class name that a file with a type gives; empty when it has none.
std::string TypeName(std::string_view content);
} // namespace RecordFile

/*
 * Keeps a table from file extension to the functions that pack, read and save that kind of asset.
 * Add and AddRecord fill it, and Find looks a file name up in it.
 */
#include "engine/assets/AssetKinds.h"

#include "engine/assets/AssetNames.h"
#include "engine/assets/JsonReader.h"
#include "engine/assets/RecordFile.h"

#include <nlohmann/json.hpp>

namespace
{
/// Kinds register before main runs, so the map must exist at first use.
std::map<std::string, AssetKind, std::less<>>& Kinds()
{
    static std::map<std::string, AssetKind, std::less<>> s_kinds;
    return s_kinds;
}
} // namespace

std::string AssetFile::objectName() const
{
    // "ui/icons/close.png" gives "close". Without a slash, rfind returns npos, and adding 1 wraps
    // to 0, so the whole name is used.
    return std::string(WithoutExtension(std::string_view(name).substr(name.rfind('/') + 1)));
}

void AssetFile::ReadSettings(const Type& type, void* to) const
{
    if (settings)
        JsonReader(references.get()).Read(*settings, type, to);
}

bool AssetKinds::Add(AssetKind kind)
{
    // Each extension gets its own copy, and a later kind with the same extension replaces the
    // earlier one.
    for (const std::string& extension : kind.extensions)
        Kinds()[extension] = kind;
    return true;
}

bool AssetKinds::AddRecord(std::string extension, const Class& (*record)())
{
    // The record function is passed on and called only when a file is packed or read, so
    // registering does not need the class record yet.
    return Add({.extensions = {std::move(extension)},
                .gives = {record},
                .pack = [record](const AssetFile& file) { return RecordFile::Pack(file, &record()); },
                .read = [record](AssetFile file) { return RecordFile::Read(std::move(file), &record()); },
                .save = [](const Object& object, References& references)
                { return RecordFile::Save(object, references, false); }});
}

const AssetKind* AssetKinds::Find(std::string_view fileName)
{
    std::size_t dot = fileName.rfind('.');
    if (dot == std::string_view::npos)
        return nullptr;
    // "Icon.PNG" finds ".png", as keys are in lower case. The pointer stays valid while further
    // kinds join, because map entries don't move.
    auto at = Kinds().find(LowerCase(fileName.substr(dot)));
    return at == Kinds().end() ? nullptr : &at->second;
}

/*
 * Describes the file list to the serializer and keeps the parts of it that are derived. After
 * reading, OnAfterRead checks the entries and builds the lookup by path from them; before writing,
 * OnBeforeWrite renews the count. Code that changes `p_AllFiles` in between does not change the
 * map.
 */
#include "client/core/XAssetsFiles.h"

#include "client/core/AssetDefine.h"
#include "client/core/XVersionFile.h"
#include "engine/objects/Register.h"

// The values are bits that can be combined: 5 means `BUILDING` and `LUA`. `All` is -1, which has
// every bit set.
REGISTER_ENUM(XAssetsFiles::FileOptions)
{
    using Options = XAssetsFiles::FileOptions;
    c.Value("NONE", Options::NONE);
    c.Value("BUILDING", Options::BUILDING);
    c.Value("DLL", Options::DLL);
    c.Value("LUA", Options::LUA);
    c.Value("INSTALL", Options::INSTALL);
    c.Value("LAUNCHDOWNLOAD", Options::LAUNCHDOWNLOAD);
    c.Value("BUILDINGIGNORE", Options::BUILDINGIGNORE);
    c.Value("All", Options::All);
}

REGISTER(XAssetsFiles::FileStruct, Counted)
{
    c.Field<&FileStruct::path>("path", Marks::Content | Marks::Read);
    c.Field<&FileStruct::md5>("md5", Marks::Content | Marks::Read);
    c.Field<&FileStruct::size>("size", Marks::Content | Marks::Read);
    c.Field<&FileStruct::tag>("tag", Marks::Content | Marks::Read);
    c.Field<&FileStruct::priority>("priority", Marks::Content | Marks::Read);
    c.Field<&FileStruct::options>("options", Marks::Content | Marks::Read);
}

REGISTER(XAssetsFiles, Asset)
{
    c.Field<&XAssetsFiles::p_FileCount>("p_FileCount", Marks::Content);
    c.Field<&XAssetsFiles::p_AllFiles>("p_AllFiles", Marks::Content);
}

void XAssetsFiles::OnAfterRead()
{
    // Without this, a second reading would take its own earlier paths for duplicates.
    m_AllFilesMap.clear();
    m_AllFilesMap.reserve(p_AllFiles.size());
    for (const Ref<FileStruct>& file : p_AllFiles)
    {
        // Must come first, as the next steps use the entry's path.
        if (!file)
            throw std::invalid_argument("The file list has an empty entry");
        AssetManagement::CheckContentPath(file->path);
        // The map shares its entries with the list.
        if (!m_AllFilesMap.emplace(file->path, file).second)
            throw std::invalid_argument("The file list names " + file->path + " twice");
    }
}

void XAssetsFiles::OnBeforeWrite()
{
    p_FileCount = static_cast<std::int32_t>(p_AllFiles.size());
}

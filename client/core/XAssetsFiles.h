#pragma once

#include "engine/objects/Object.h"
#include "engine/objects/State.h"

class XVersionFile;

/// The list of all content files, as the content server gives it out and as the client stores it. Reading refuses
/// a list with a path that is empty, leads out of the content folder or comes twice, since files are written and
/// deleted by these paths.
class XAssetsFiles : public Asset
{
    REGISTERED(XAssetsFiles)

public:
    enum class FileOptions : std::int32_t
    {
        NONE = 0,
        BUILDING = 1,        ///< also shipped in the package
        DLL = 2,             ///< part of the native code patch
        LUA = 4,             ///< an outdated copy stays until the new one is there
        INSTALL = 8,         ///< this and `BUILDINGIGNORE` mean nothing here
        LAUNCHDOWNLOAD = 16, ///< needed before the game starts
        BUILDINGIGNORE = 32,
        All = -1
    };

    class FileStruct : public Counted
    {
        REGISTERED(FileStruct)

    public:
        std::string path; ///< below the content folder
        std::string md5;  ///< 32 lower-case hex digits
        std::int32_t size = 0;
        std::int8_t tag = -1;       ///< download group; -1 for none
        std::int16_t priority = -1; ///< higher ones are downloaded first
        FileOptions options = FileOptions::NONE;

        bool Has(FileOptions option) const
        {
            return (static_cast<std::int32_t>(options) & static_cast<std::int32_t>(option)) != 0;
        }
    };
    using Map = std::unordered_map<std::string, Ref<FileStruct>>;

    std::int32_t p_FileCount = 0;
    std::vector<Ref<FileStruct>> p_AllFiles;

    const Map& allFilesMap() const { return m_AllFilesMap; } ///< by path

    void OnAfterRead() override;
    void OnBeforeWrite() override;

    // In force for the whole program; the update check sets them.
    static inline State<Ref<XAssetsFiles>> s_BuildingtAssets; ///< shipped in the package
    static inline State<Ref<XAssetsFiles>> s_CurrentAssets;
    static inline State<Ref<XVersionFile>> s_CurrentVersion;
    static inline State<std::string> s_natcodeMd5; ///< digests of the native code patch

private:
    Map m_AllFilesMap;
};

ENUMERATION(XAssetsFiles::FileOptions)

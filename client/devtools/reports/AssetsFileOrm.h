#pragma once

#include "engine/objects/State.h"
#include "engine/objects/Type.h"

/// What one folder of a content build says about its bundles, in "fileorm.txt".
class FileOrm : public Counted
{
    REGISTERED(FileOrm)

public:
    struct AssetInfo
    {
        REGISTERED_VALUE(AssetInfo)

        std::string p_AssetName;
        std::string p_AssetPath;
    };
    struct AssetBundleInfo
    {
        REGISTERED_VALUE(AssetBundleInfo)

        std::string p_AssetBundleName;
        std::string p_AssetHashBundleName; ///< of its file
        std::string p_AssetBundleHash;
        std::string p_AssetBundleMd5;
        std::vector<AssetInfo> p_Assets;
    };

    std::vector<AssetBundleInfo> p_AssetBundleList;
    std::string m_FilePath;

    /// An error when the text is no such record.
    static Ref<FileOrm> Load(const std::string& path);
    static Ref<FileOrm> Load(const std::string& path, const std::string& text);
};

/// Merges all those records of a content build, and tells which bundles and assets occur twice.
class AssetsFileOrm : public Counted
{
    REGISTERED(AssetsFileOrm)

public:
    static Ref<AssetsFileOrm> OpenAll(const std::string& folder);
    /// What it finds is written to "error.log" in the folder.
    void Load(const std::string& folder);
    void RepeCheck() const;
    /// By the name of the folder that holds the record; of two such folders the later one counts.
    const std::map<std::string, Ref<FileOrm>>& allFileOrm() const { return m_AllFileOrm; }

    static std::string md5file(const std::string& file);

private:
    static void Note(const std::string& line);

    std::map<std::string, Ref<FileOrm>> m_AllFileOrm;
    static inline State<std::string> errorpath; ///< of the last load
};

#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/State.h"

namespace AssetManagement
{

/// Line of the conversion table.
struct ConvertStruct
{
    std::string c_path; ///< name of the file in the package
    std::string t_path; ///< path of the bundle
    std::string md5;

    REGISTERED_VALUE(ConvertStruct)
};

/// Names and masks of the files in the package, from three tables. Files that are not listed have their own
/// name and are not masked.
class AssetConvertManager : public Component
{
    REGISTERED(AssetConvertManager)

public:
    static AssetConvertManager* Instance();

    void InitConvertInfo();
    // Read one table again:
    void ReadCOnvert(const std::string& c_buildConvert = "convert.txt");
    void AssetModifyRecord(const std::string& recordpath = "assetmodify.txt");
    void StreamingAssetsRecord(const std::string& recordpath = "streamingAssetsMap.txt");

    /// Path of the shipped copy of a bundle; empty for its own path.
    std::string GetConvertPath(const std::string& tpath) const;
    /// Mask of the shipped copy, whose lowest byte applies to every byte; 0 when it is not masked.
    std::int64_t GetAssetmodifyRecord(const std::string& tpath) const;
    /// Name in the package of a file that is no bundle.
    std::string GetStreamingAssetsRecord(const std::string& name) const;

protected:
    void OnCreate() override;

private:
    static inline State<Ref<AssetConvertManager>> m_Instance;

    std::unordered_map<std::string, ConvertStruct> convertFiles;
    std::unordered_map<std::string, std::int64_t> assetmodifyRecord;
    std::unordered_map<std::string, std::string> streamingAssetsRecord;
};

} // namespace AssetManagement

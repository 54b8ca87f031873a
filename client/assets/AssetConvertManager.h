#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/State.h"

namespace AssetManagement
{

/// One line of the conversion table.
struct ConvertStruct
{
    std::string c_path; ///< the file's name in the package
    std::string t_path; ///< the bundle's path
    std::string md5;

    REGISTERED_VALUE(ConvertStruct)
};

/// Knows under which names files lie in the package, and how the masked ones are read. Three tables of the package
/// tell it; what they leave out lies under its own name, unmasked.
class AssetConvertManager : public Component
{
    REGISTERED(AssetConvertManager)

public:
    static AssetConvertManager* Instance();

    void InitConvertInfo();
    // Each reads one table anew.
    void ReadCOnvert(const std::string& c_buildConvert = "convert.txt");
    void AssetModifyRecord(const std::string& recordpath = "assetmodify.txt");
    void StreamingAssetsRecord(const std::string& recordpath = "streamingAssetsMap.txt");

    /// Where the shipped copy of a bundle lies; empty for its own path.
    std::string GetConvertPath(const std::string& tpath) const;
    /// The lowest byte masks every byte of the shipped copy; 0 for none.
    std::int64_t GetAssetmodifyRecord(const std::string& tpath) const;
    /// The stored name of a file that is no bundle.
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

#pragma once

#include "engine/objects/Object.h"

/// What the asset system holds at one moment: the loaded bundles with the assets that came from them. It can be kept
/// in a file for later.
class AssetProfilerDetail : public Counted
{
    REGISTERED(AssetProfilerDetail)

public:
    class XRawObjectInfo : public Counted
    {
        REGISTERED(XRawObjectInfo)

    public:
        std::int32_t referenceCount = 0;
        Ref<Object> rawObject; ///< not in the file, and neither are the next
        std::string assetName;
        std::vector<Ref<Object>> instanceObjects;
        std::vector<std::string> instanceObjectNames; ///< in the file only
    };
    class XAssetBundleInfo : public Counted
    {
        REGISTERED(XAssetBundleInfo)

    public:
        std::string bundleName;
        std::int32_t referenceCount = 0;
        std::int32_t newReferenceCount = 0; ///< of other bundles
        std::int32_t rawReferenceCount = 0; ///< of its assets
        std::int32_t destoryTime = 0;
        std::int32_t beginDestoryTime = 0;
        std::int64_t doneFrame = 0;
        bool rootLoad = false;
        std::int32_t parentNum = 0;
        std::vector<Ref<XRawObjectInfo>> rawObjects; ///< those of the list below that it owns
    };

    std::vector<Ref<XAssetBundleInfo>> p_XAssetBundleInfos;
    std::vector<Ref<XRawObjectInfo>> p_XRawObjectInfos;

    static Ref<AssetProfilerDetail> CreateAssetProfilerDetail();
    /// Keeps the present state. An error when the file cannot be written.
    static void Serialize(const std::string& path);
    void CSerialize(const std::string& path) const;
    /// None when the file holds something else.
    static Ref<AssetProfilerDetail> Deserialize(const std::string& path);

    XAssetBundleInfo* FindXAssetBundleInfoByRawInfo(const XRawObjectInfo* info) const;
};

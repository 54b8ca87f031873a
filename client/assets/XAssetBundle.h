#pragma once

#include "client/assets/ABStream.h"
#include "engine/assets/Bundle.h"

#include <unordered_set>

namespace AssetManagement
{

/// A loaded bundle, and what keeps it loaded.
class XAssetBundle : public Counted
{
    REGISTERED(XAssetBundle)

public:
    XAssetBundle(std::string name, Ref<::Bundle> file) : Bundle(std::move(file)), BundleName(std::move(name))
    {
    }

    Ref<::Bundle> Bundle;
    std::string BundleName;
    std::int64_t LoadDoneFrame = -1;
    std::int32_t ReferenceCount = 1;    ///< for tools; nothing counts it
    std::int32_t RawReferenceCount = 0; ///< how often its assets are in use, by the cache
    std::int32_t DestoryTime = 20;      ///< -1 keeps it for good
    std::int32_t BeginDestoryTime = -1; ///< game time from which it may be unloaded; -1 while it is in use
    std::unique_ptr<AssetManagement::ABStream> ABStream; ///< closed with the bundle
    /// Ids of its assets in the cache, which spares a search through all of it.
    std::unordered_set<int> rawObjects, instances;

    /// Something is being loaded out of it. Each true needs a false of its own.
    bool IsAssetLoading() const { return m_AssetLoadings > 0; }
    void setIsAssetLoading(bool loading)
    {
        m_AssetLoadings = std::max(0, m_AssetLoadings + (loading ? 1 : -1));
    }

    void UnLoad(bool unloadAllLoadedObjects = false);

private:
    std::int32_t m_AssetLoadings = 0;
};

} // namespace AssetManagement

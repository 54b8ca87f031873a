#pragma once

#include "client/assets/AssetCache.h"
#include "client/assets/AssetUtility.h"
#include "engine/objects/Component.h"

namespace AssetManagement
{

/// Base of small components that fill one field of their scene object with an asset named in their own data.
template <class T>
class BaseAssetLoader : public Component
{
protected:
    virtual std::string AssetName() const = 0;
    /// Where it lies as a loose file.
    virtual std::string EditorAssetName() const = 0;
    virtual void OnAssetAssigned(T* asset) = 0;

    void OnCreate() override {}
    void OnEnable() override { StartRoutine(LoadAssetAsync()); }
    void OnDestroy() override
    {
        if (AssetCache::ContainsRawObject(asset.get()))
            AssetCache::DestroyAsset(asset);
    }

    Ref<T> asset; ///< none until one is there

private:
    Ref<Routine> LoadAssetAsync()
    {
        const std::string name = AssetName();
        if (AssetCache::ContainsRawObject(name))
            asset = AssetCache::GetRawObject<T>(name);
        else if (Ref<AssetInternalLoader> loader = AssetUtility::LoadAsset<T>(name))
        {
            co_await loader;
            if (loader->Error().empty())
                asset = loader->template GetRawObject<T>();
        }
        if (asset)
            OnAssetAssigned(asset);
    }
};

} // namespace AssetManagement

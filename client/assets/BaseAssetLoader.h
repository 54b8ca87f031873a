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
    void OnDestroy() override { Release(); }

    Ref<T> asset; ///< none until one is there

private:
    Ref<Routine> LoadAssetAsync()
    {
        const std::string name = AssetName();
        Ref<T> loaded;
        if (AssetCache::ContainsRawObject(name))
            loaded = AssetCache::GetRawObject<T>(name);
        else if (Ref<AssetInternalLoader> loader = AssetUtility::LoadAsset<T>(name))
        {
            co_await loader;
            if (loader->Error().empty())
                loaded = loader->template GetRawObject<T>();
        }
        if (loaded)
        {
            Release(); // what an earlier enabling brought
            asset = loaded;
        }
        if (asset)
            OnAssetAssigned(asset);
    }
    void Release()
    {
        if (AssetCache::ContainsRawObject(asset.get()))
            AssetCache::DestroyAsset(asset);
    }
};

} // namespace AssetManagement

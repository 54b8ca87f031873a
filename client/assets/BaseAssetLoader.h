#pragma once

#include "client/assets/HeldAsset.h"
#include "engine/objects/Component.h"

namespace AssetManagement
{

/// Base of small components that load an asset, named in their own data, into a field of their scene object.
template <class T>
class BaseAssetLoader : public Component
{
protected:
    virtual std::string AssetName() const = 0;
    /// Path of the asset as a loose file.
    virtual std::string EditorAssetName() const = 0;
    virtual void OnAssetAssigned(T* asset) = 0;

    void OnCreate() override {}
    void OnEnable() override { StartRoutine(LoadAssetAsync()); }
    void OnDestroy() override { asset = nullptr; }

    HeldAsset<T> asset; ///< null until it is loaded

private:
    Ref<Routine> LoadAssetAsync()
    {
        const std::string name = AssetName();
        HeldAsset<T> loaded;
        co_await loaded.Load(name);
        if (loaded)
            asset = std::move(loaded);
        if (asset)
            OnAssetAssigned(asset);
    }
};

} // namespace AssetManagement

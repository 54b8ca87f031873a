#pragma once

#include "client/assets/HeldAsset.h"

namespace AssetManagement
{

/// Loads assets that are to be used together, in one frame, and holds them until then.
///
///     HeldAssets held;
///     while (!held.Has(skin, ClassOf<SceneObject>()) || !held.Has(texture, ClassOf<Texture>()))
///         co_await NextFrame();
///     Wear(held.Get<SceneObject>(skin), held.Get<Texture>(texture));
class HeldAssets
{
public:
    /// False while it loads; the first call begins that. An asset that cannot be loaded has no object, but an error.
    bool Has(const std::string& assetName, const Class& kind);
    /// Null for an asset that was not loaded.
    template <class T>
    HeldAsset<T> Get(const std::string& assetName) const
    {
        const Entry* entry = Find(assetName);
        return entry && entry->asset ? HeldAsset<T>::Find(assetName) : nullptr;
    }
    /// Why the asset could not be loaded; null if it was, or was never asked for.
    const std::string* ErrorOf(const std::string& assetName) const;

private:
    struct Entry
    {
        std::string name;
        Ref<AssetInternalLoader> loader; ///< while it loads
        HeldAsset<Object> asset;
        std::string error;
    };

    static Entry Ask(const std::string& assetName, const Class& kind);
    const Entry* Find(const std::string& assetName) const;

    std::vector<Entry> m_entries;
};

} // namespace AssetManagement

#pragma once

#include "client/assets/AssetCache.h"
#include "client/assets/AssetInternalLoader.h"
#include "engine/objects/Routine.h"

namespace AssetManagement
{

/// Holds a loaded asset for as long as the handle lives. A copy holds it too, also the one that a widget gets when it
/// is copied, if its class registers the handle as a content field, like a `Ref`.
///
///     HeldAsset<Sprite> m_picture;
///     co_await m_picture.Load(name);                // in a routine; at once when it is loaded already
///     m_picture = HeldAsset<Sprite>::Of(*loader);   // from a loader that finished; null when that failed
///     m_picture = HeldAsset<Sprite>::Find(name);    // only if it is loaded already
///     m_picture = sprite;                           // content's own: referred to, never counted
///     m_picture = nullptr;                          // given back
template <class T>
class HeldAsset
{
public:
    HeldAsset() = default;
    HeldAsset(T* object) : m_object(object) {}
    HeldAsset(const Ref<T>& object) : m_object(object) {}

    static HeldAsset Of(AssetInternalLoader& loader)
    {
        return loader.Error().empty() ? Counting(loader.GetRawObjectNotRef<T>()) : nullptr;
    }
    static HeldAsset Find(const std::string& assetName)
    {
        Object* found = AssetCache::GetCacheRawObject(assetName);
        return found && found->classRecord().Is(ClassOf<T>()) ? Counting(static_cast<T*>(found)) : nullptr;
    }

    /// Replaces what is held once the asset is there, or by null when it cannot be loaded; `error` says why. The
    /// handle must outlive the routine, which ends with its component.
    Ref<Routine> Load(std::string assetName, std::string* error = nullptr)
    {
        return LoadTo(this, std::move(assetName), error);
    }

    T* get() const { return m_object.get(); }
    T* operator->() const { return m_object.operator->(); }
    T& operator*() const { return *m_object; }
    explicit operator bool() const { return static_cast<bool>(m_object); }
    operator T*() const { return get(); }
    /// Out of the bundles, not content's own.
    bool isCounted() const { return m_use.isCounted(); }

private:
    static HeldAsset Counting(T* object)
    {
        HeldAsset held(object);
        held.m_use = AssetUse(object);
        return held;
    }
    static Ref<Routine> LoadTo(HeldAsset* to, std::string assetName, std::string* error)
    {
        HeldAsset found = Find(assetName);
        if (!found)
        {
            const Ref<AssetInternalLoader> loader =
                assetName.empty() ? nullptr : AssetInternalLoader::Get(assetName, ClassOf<T>());
            if (loader && !loader->IsDone())
                co_await loader;
            if (loader)
                found = Of(*loader);
            if (error)
                *error = loader ? loader->Error() : AssetInternalLoader::NonExist;
        }
        *to = std::move(found);
    }

    Ref<T> m_object; ///< first, since content, scripts and copies see the handle as this reference
    AssetUse m_use;
};

} // namespace AssetManagement

template <class T>
struct TypeInfo<AssetManagement::HeldAsset<T>>
{
    static constexpr Type type =
        detail::MakeType<AssetManagement::HeldAsset<T>>(Kind::Reference, &ClassOf<T>);
};

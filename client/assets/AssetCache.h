#pragma once

#include "client/assets/XAssetBundle.h"
#include "engine/objects/SceneObject.h"

namespace AssetManagement
{

/// Counts who uses what came out of the bundles. Each reference taken here or from a loader is given back with one
/// `DestroyAsset` of the object handed out: the copy of a template, or else the asset itself.
class AssetCache
{
public:
    struct RawObjectInfo
    {
        Ref<XAssetBundle> m_Owner; ///< none for an asset that came in from elsewhere
        std::int32_t m_ReferenceCount = 0;
        Ref<Object> m_Object;
        std::string m_AssetName;
    };
    struct InstanceObjectInfo
    {
        Ref<Object> m_InstanceObject;
        std::shared_ptr<RawObjectInfo> m_RawInfo;
    };

    static const std::unordered_map<int, std::shared_ptr<RawObjectInfo>>& AllRawObjectMap(); ///< by object id
    static const std::unordered_map<int, InstanceObjectInfo>& AllInstanceObjectMap();        ///< by object id

    static bool ContainsRawObject(const std::string& assetName);
    static bool ContainsRawObject(const Object* obj);
    static bool ContainsInstanceObject(const Object* obj);

    /// With one reference. None for an unknown name; an error when the asset is of another kind.
    static Object* GetRawObject(const std::string& assetName, const Class& kind = ClassOf<Object>());
    template <class T>
    static T* GetRawObject(const std::string& assetName)
    {
        return static_cast<T*>(GetRawObject(assetName, ClassOf<T>()));
    }
    /// Without a reference.
    static Object* GetCacheRawObject(const std::string& assetName);

    /// A copy of a template, or any other asset itself, with one reference.
    static Object* InstantiateObject(XAssetBundle* xAssetBundle, Object* obj, const std::string& assetName,
                                     Transform* parent = nullptr);
    /// The same for an asset that is here already; none otherwise.
    static Object* InstantiateObject(const std::string& assetName, Transform* parent = nullptr);
    /// None, and no reference, when it is of another kind.
    template <class T>
    static T* InstantiateObject(const std::string& assetName, Transform* parent = nullptr)
    {
        const Object* raw = GetCacheRawObject(assetName);
        const bool fits = raw && raw->classRecord().Is(ClassOf<T>());
        return fits ? static_cast<T*>(InstantiateObject(assetName, parent)) : nullptr;
    }

    /// Another copy of the template that this one was made from; none when it is no copy, or the template has gone.
    static SceneObject* CopyAgain(const SceneObject& copy, Transform* parent);

    static Object* AddRawObject(XAssetBundle* xAssetBundle, Object* obj, const std::string& assetName);
    /// Makes it known by its name, without a reference.
    static Object* AddRawObjectNotRef(XAssetBundle* xAssetBundle, Object* obj, const std::string& assetName);

    /// Gives one reference back. A copy ends after so many seconds.
    static void DestroyAsset(const Ref<Object>& obj, float time = 0);
    /// Does it for copies that ended in another way, with their parent or scene. Looks at some of them in each frame.
    static void GiveBackEnded();

    /// Gives a bundle of which nothing is in use 30 more seconds.
    static void CheckAssetBundleRawObjectRef(XAssetBundle& xAssetBundle);
    /// Forgets all that came from the bundle. Copies live on.
    static void UnloadCacheByAssetBudnle(XAssetBundle& xAssetBundle);
    static void ClearCache();
    // Nothing is swept: an asset is forgotten with its last reference or with its bundle.
    static void UnloadUnusedObject() {}
    static void NullExamine() {}
};

/// One counted use of an asset that the cache knows, and of nothing otherwise. A copy is another use, the end gives it
/// back. `HeldAsset` is what others hold.
class AssetUse
{
public:
    AssetUse() = default;
    explicit AssetUse(const Object* raw);
    AssetUse(const AssetUse& other);
    AssetUse(AssetUse&&) noexcept = default;
    AssetUse& operator=(AssetUse other) noexcept
    {
        std::swap(m_info, other.m_info);
        return *this;
    }
    ~AssetUse();

    bool isCounted() const { return m_info != nullptr; }

private:
    std::shared_ptr<AssetCache::RawObjectInfo> m_info;
};

} // namespace AssetManagement

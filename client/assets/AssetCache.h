#pragma once

#include "client/assets/XAssetBundle.h"
#include "engine/objects/SceneObject.h"

namespace AssetManagement
{

/// Reference counts of assets from bundles. Each reference taken here or from a loader is returned with one
/// `DestroyAsset` of the object: the copy of a template, or else the asset itself.
class AssetCache
{
public:
    struct RawObjectInfo
    {
        Ref<XAssetBundle> m_Owner; ///< null for an asset from elsewhere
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

    /// Adds a reference. Null for an unknown name; throws when the asset is of another type.
    static Object* GetRawObject(const std::string& assetName, const Class& kind = ClassOf<Object>());
    template <class T>
    static T* GetRawObject(const std::string& assetName)
    {
        return static_cast<T*>(GetRawObject(assetName, ClassOf<T>()));
    }
    /// Adds no reference.
    static Object* GetCacheRawObject(const std::string& assetName);

    /// Copies a template, or returns any other asset itself, with one reference.
    static Object* InstantiateObject(XAssetBundle* xAssetBundle, Object* obj, const std::string& assetName,
                                     Transform* parent = nullptr);
    /// Does this for an asset that is loaded already; null otherwise.
    static Object* InstantiateObject(const std::string& assetName, Transform* parent = nullptr);
    /// Null, without a reference, when it is of another type.
    template <class T>
    static T* InstantiateObject(const std::string& assetName, Transform* parent = nullptr)
    {
        const Object* raw = GetCacheRawObject(assetName);
        const bool fits = raw && raw->classRecord().Is(ClassOf<T>());
        return fits ? static_cast<T*>(InstantiateObject(assetName, parent)) : nullptr;
    }

    /// Copies the template of this copy again; null when it is no copy, or the template is unloaded.
    static SceneObject* CopyAgain(const SceneObject& copy, Transform* parent);

    static Object* AddRawObject(XAssetBundle* xAssetBundle, Object* obj, const std::string& assetName);
    /// Registers the asset by its name, without a reference.
    static Object* AddRawObjectNotRef(XAssetBundle* xAssetBundle, Object* obj, const std::string& assetName);

    /// Returns a reference. A copy is destroyed after a delay in seconds.
    static void DestroyAsset(const Ref<Object>& obj, float time = 0);
    /// Returns the references of copies that ended with their parent or scene. Checks some in each frame.
    static void GiveBackEnded();

    /// Extends the life of an unused bundle by 30 seconds.
    static void CheckAssetBundleRawObjectRef(XAssetBundle& xAssetBundle);
    /// Removes all entries of the bundle. Copies live on.
    static void UnloadCacheByAssetBudnle(XAssetBundle& xAssetBundle);
    static void ClearCache();
    // No effect: an entry is removed with its last reference or with its bundle.
    static void UnloadUnusedObject() {}
    static void NullExamine() {}
};

/// One counted use of an asset that the cache knows, or of nothing otherwise. A copy counts as another use,
/// which its destructor returns. Other code uses `HeldAsset`.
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

/*
 * Counts the users of loaded assets in one record for each asset, with a further entry for each
 * copy made from a scene object. Taking a reference raises the count of the record and the total
 * of its bundle; DestroyAsset, the end of a copy and the end of an AssetUse lower both. At zero
 * the asset is forgotten, and a bundle whose total falls to zero gets a time for its own end. The
 * tables are static, so all callers share them.
 */
#include "client/assets/AssetCache.h"

#include "client/core/XLogger.h"
#include "engine/objects/AtStart.h"
#include "engine/objects/Frame.h"

using namespace AssetManagement;

namespace
{
using RawInfo = std::shared_ptr<AssetCache::RawObjectInfo>;

// Keyed by object id. A bundle lists the ids of its own assets in rawObjects, and
// CheckAssetBundleRawObjectRef looks them up here with at, which throws for a missing id. Both
// must therefore change together.
std::unordered_map<int, RawInfo> s_raw;
std::unordered_map<int, AssetCache::InstanceObjectInfo> s_instances;
/// The first asset of each name. An entry whose record is gone does not count.
std::unordered_map<std::string, std::weak_ptr<AssetCache::RawObjectInfo>> AllRawObjectNameMap;

RawInfo FindRaw(const Object* obj)
{
    auto at = obj ? s_raw.find(obj->id()) : s_raw.end();
    return at == s_raw.end() ? nullptr : at->second;
}

/// Null when the asset is gone; forgets its name then.
RawInfo FindNamed(const std::string& assetName)
{
    auto at = AllRawObjectNameMap.find(assetName);
    if (at == AllRawObjectNameMap.end())
        return nullptr;
    RawInfo info = at->second.lock();
    if (info && FindRaw(info->m_Object) == info) // a handle may keep the record of one that was unloaded
        return info;
    AllRawObjectNameMap.erase(at);
    return nullptr;
}

std::int32_t WholeSeconds()
{
    return static_cast<std::int32_t>(Clock::gameTime());
}

// Each reference is counted twice, in the record and in the total of the bundle. Three uses of one
// asset and two of another give the bundle a total of 5.
void Retain(AssetCache::RawObjectInfo& info)
{
    ++info.m_ReferenceCount;
    if (info.m_Owner)
        ++info.m_Owner->RawReferenceCount;
}

void AddReference(XAssetBundle* bundle, Object& instance, Object& raw, const std::string& assetName,
                  bool addRef = true)
{
    RawInfo info = FindRaw(&raw);
    if (!info)
    {
        info = std::make_shared<AssetCache::RawObjectInfo>();
        // The first registration fixes owner and name. A later call with another bundle or name
        // does not change them.
        info->m_Owner = bundle;
        info->m_Object = &raw;
        info->m_AssetName = assetName;
        s_raw.emplace(raw.id(), info);
        if (bundle)
            bundle->rawObjects.insert(raw.id());
    }
    // A name stays with the asset that holds it while that asset is on record. One asset can be
    // found by several names when it is added under each.
    if (!assetName.empty() && !FindNamed(assetName))
        AllRawObjectNameMap[assetName] = info;
    // An asset that is used without copying is its own instance and needs no entry.
    if (&instance != &raw)
    {
        // An entry stands for one reference and can return just one, so a copy that is already
        // listed takes no second reference.
        if (!s_instances.try_emplace(instance.id(), AssetCache::InstanceObjectInfo{&instance, info}).second)
        {
            XLogger::ERROR_Format("XAssetBundle::AddReference AllInstanceObjectMap exist {0}",
                                  instance.name());
            return;
        }
        if (info->m_Owner)
            info->m_Owner->instances.insert(instance.id());
    }
    if (addRef)
        Retain(*info);
}

Object* AddRaw(XAssetBundle* bundle, Object* obj, const std::string& assetName, bool addRef)
{
    if (obj)
        AddReference(bundle, *obj, *obj, assetName, addRef);
    else
        XLogger::ERROR("XAssetBundle::AddRawObject obj == null");
    return obj;
}

/// The asset has no users any more.
void Forget(const RawInfo& info)
{
    Object* raw = info->m_Object;
    if (raw && FindRaw(raw) != info)
        return; // forgotten before, with its bundle or with all others
    if (raw)
        s_raw.erase(raw->id());
    // The name may lead to another asset by now, whose entry must stay.
    if (auto at = AllRawObjectNameMap.find(info->m_AssetName);
        at != AllRawObjectNameMap.end() && at->second.lock() == info)
        AllRawObjectNameMap.erase(at);
    // An asset of a bundle is only taken off the bundle's list. One without a bundle is destroyed
    // here, unless it is a scene object.
    if (raw && info->m_Owner)
        info->m_Owner->rawObjects.erase(raw->id());
    else if (raw && !raw->classRecord().Is(ClassOf<SceneObject>()))
        DestroyNow(raw);
}

const AtStart s_forgets = [] { Frame::Add(Phase::Reset, &AssetCache::ClearCache); };

void GiveBack(const RawInfo& info)
{
    // A separate handle to the owner, since its total is lowered only after Forget, which may
    // destroy the asset.
    Ref<XAssetBundle> owner = info->m_Owner;
    if (--info->m_ReferenceCount <= 0)
        Forget(info);
    // Game time is cut to whole seconds: at 12.9 the bundle gets 17, so the wait is between 4 and
    // 5 seconds.
    if (owner && --owner->RawReferenceCount <= 0)
        owner->BeginDestoryTime = WholeSeconds() + 5;
}
} // namespace

const std::unordered_map<int, RawInfo>& AssetCache::AllRawObjectMap()
{
    return s_raw;
}

const std::unordered_map<int, AssetCache::InstanceObjectInfo>& AssetCache::AllInstanceObjectMap()
{
    return s_instances;
}

bool AssetCache::ContainsRawObject(const std::string& assetName)
{
    return FindNamed(assetName) != nullptr;
}

bool AssetCache::ContainsRawObject(const Object* obj)
{
    return FindRaw(obj) != nullptr;
}

bool AssetCache::ContainsInstanceObject(const Object* obj)
{
    return obj && s_instances.contains(obj->id());
}

Object* AssetCache::GetRawObject(const std::string& assetName, const Class& kind)
{
    RawInfo info = FindNamed(assetName);
    if (!info)
        return nullptr;
    // Checked before the count is raised, so the exception leaves no reference behind.
    if (!info->m_Object->classRecord().Is(kind))
        throw std::invalid_argument(
            Format("{0} is a {1}, not a {2}", assetName, info->m_Object->classRecord().name(), kind.name()));
    Retain(*info);
    return info->m_Object;
}

Object* AssetCache::GetCacheRawObject(const std::string& assetName)
{
    RawInfo info = FindNamed(assetName);
    return info ? info->m_Object.get() : nullptr;
}

Object* AssetCache::InstantiateObject(XAssetBundle* xAssetBundle, Object* obj, const std::string& assetName,
                                      Transform* parent)
{
    if (!obj)
    {
        XLogger::ERROR("XAssetBundle::Instantiate obj == null");
        return nullptr;
    }
    Object* result = obj;
    // Two copies of a new template give two entries in s_instances and one record with a count of
    // 2. Any other asset is handed out itself, and just its count rises.
    if (obj->classRecord().Is(ClassOf<SceneObject>()))
        result = Instantiate(static_cast<SceneObject*>(obj), parent);
    AddReference(xAssetBundle, *result, *obj, assetName);
    return result;
}

Object* AssetCache::InstantiateObject(const std::string& assetName, Transform* parent)
{
    RawInfo info = FindNamed(assetName);
    return info ? InstantiateObject(info->m_Owner, info->m_Object, assetName, parent) : nullptr;
}

SceneObject* AssetCache::CopyAgain(const SceneObject& copy, Transform* parent)
{
    const auto at = s_instances.find(copy.id());
    const RawInfo info = at == s_instances.end() ? nullptr : at->second.m_RawInfo;
    // The entry of a copy keeps the record even when the template has been destroyed, so a lookup
    // of the template must lead back to this same record.
    if (!info || FindRaw(info->m_Object) != info)
        return nullptr;
    return static_cast<SceneObject*>(
        InstantiateObject(info->m_Owner, info->m_Object, info->m_AssetName, parent));
}

Object* AssetCache::AddRawObject(XAssetBundle* xAssetBundle, Object* obj, const std::string& assetName)
{
    return AddRaw(xAssetBundle, obj, assetName, true);
}

Object* AssetCache::AddRawObjectNotRef(XAssetBundle* xAssetBundle, Object* obj, const std::string& assetName)
{
    return AddRaw(xAssetBundle, obj, assetName, false);
}

void AssetCache::DestroyAsset(const Ref<Object>& obj, float time)
{
    if (!obj)
    {
        XLogger::ERROR("AssetsCache::DestroyObject obj == null ");
        if (obj.handle())
            XLogger::ERROR("AssetsCache::DestroyObject obj.Equals(null)");
        return;
    }
    RawInfo info;
    if (auto at = s_instances.find(obj->id()); at != s_instances.end())
    {
        info = at->second.m_RawInfo;
        // The entry goes before the copy does, so that GiveBackEnded cannot return the same
        // reference again. The reference is returned in this call, even when the copy lives on for
        // the given time.
        s_instances.erase(at);
        if (info->m_Owner)
            info->m_Owner->instances.erase(obj->id());
        Destroy(obj, time);
    }
    else
        info = FindRaw(obj);
    if (!info)
        return XLogger::ERROR_Format("AssetsCache:DestroyAsset Object Cache not exist {0}", obj->name());
    GiveBack(info);
}

void AssetCache::GiveBackEnded()
{
    // Limits the work of one call: a full round over 200 buckets takes 4 calls, and s_next carries
    // the position between them.
    constexpr std::size_t c_bucketsAFrame = 64;
    static std::size_t s_next = 0;
    std::vector<int> ended;
    for (std::size_t left = std::min(c_bucketsAFrame, s_instances.bucket_count()); left > 0; --left)
    {
        // The remainder also brings the position back into range after the table has changed its
        // size. With no buckets the loop does not run, so nothing is divided by zero.
        s_next = (s_next + 1) % s_instances.bucket_count();
        for (auto at = s_instances.begin(s_next); at != s_instances.end(s_next); ++at)
            if (!at->second.m_InstanceObject)
                ended.push_back(at->first);
    }
    // Removal waits until the scan is over, because erasing an entry would invalidate the iterator
    // that stands on it.
    for (int id : ended)
    {
        const RawInfo info = s_instances.extract(id).mapped().m_RawInfo;
        if (info->m_Owner)
            info->m_Owner->instances.erase(id);
        GiveBack(info);
    }
}

void AssetCache::CheckAssetBundleRawObjectRef(XAssetBundle& xAssetBundle)
{
    // One asset in use is enough to leave the time as it is. A bundle that lists no assets counts
    // as unused.
    for (int id : xAssetBundle.rawObjects)
        if (s_raw.at(id)->m_ReferenceCount > 0)
            return;
    xAssetBundle.BeginDestoryTime = WholeSeconds() + 30;
}

void AssetCache::UnloadCacheByAssetBudnle(XAssetBundle& xAssetBundle)
{
    // Names are left behind; FindNamed drops them once the record is not in s_raw. An AssetUse may
    // still hold a record: when it ends, Forget does nothing more for the asset, but the total of
    // the bundle is still lowered.
    for (int id : xAssetBundle.rawObjects)
        s_raw.erase(id);
    for (int id : xAssetBundle.instances)
        s_instances.erase(id);
    xAssetBundle.rawObjects.clear();
    xAssetBundle.instances.clear();
}

void AssetCache::ClearCache()
{
    // The bundles are reached through the records, so their lists must be cleared before the
    // tables.
    for (const auto& [id, info] : s_raw)
        if (info->m_Owner)
        {
            info->m_Owner->rawObjects.clear();
            info->m_Owner->instances.clear();
        }
    s_raw.clear();
    s_instances.clear();
    AllRawObjectNameMap.clear();
}

// An object that is null or not on record leaves the use uncounted, and then nothing is returned
// at its end.
AssetUse::AssetUse(const Object* raw) : m_info(FindRaw(raw))
{
    if (m_info)
        Retain(*m_info);
}

AssetUse::AssetUse(const AssetUse& other) : m_info(other.m_info)
{
    if (m_info)
        Retain(*m_info);
}

AssetUse::~AssetUse()
{
    // A use that was moved from holds no record, so its reference is returned once, by the new
    // holder.
    if (m_info)
        GiveBack(m_info);
}

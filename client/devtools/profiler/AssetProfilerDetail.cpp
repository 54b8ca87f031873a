/*
 * Takes a snapshot of the cached assets and the asset bundles with their reference counts, and
 * stores it as JSON. CreateAssetProfilerDetail fills two lists, in which a bundle shares the
 * records of its assets with the asset list. CSerialize writes this sharing as positions in the
 * asset list, and Deserialize turns them back into shared records, so the order of that list
 * matters. A snapshot that was read from a file has the names of the instances but not the
 * objects.
 */
#include "client/devtools/profiler/AssetProfilerDetail.h"

#include "client/assets/AssetBundleManager.h"
#include "client/assets/AssetCache.h"
#include "engine/device/Device.h"
#include "engine/io/Files.h"
#include "engine/io/Json.h"
#include "engine/io/OrThrow.h"
#include "engine/objects/Register.h"

#include <nlohmann/json.hpp>

using namespace AssetManagement;
using nlohmann::json;
using Detail = AssetProfilerDetail;

REGISTER(AssetProfilerDetail, Counted)
{
    c.Operation<&Detail::CreateAssetProfilerDetail>("CreateAssetProfilerDetail");
    c.Operation<&Detail::Serialize>("Serialize");
    c.Operation<&Detail::CSerialize>("CSerialize");
    c.Operation<&Detail::Deserialize>("Deserialize");
    c.Operation<&Detail::FindXAssetBundleInfoByRawInfo>("FindXAssetBundleInfoByRawInfo");
    c.Field<&Detail::p_XAssetBundleInfos>("p_XAssetBundleInfos", Marks::Read);
    c.Field<&Detail::p_XRawObjectInfos>("p_XRawObjectInfos", Marks::Read);
}

REGISTER(Detail::XRawObjectInfo, Counted)
{
    using Info = Detail::XRawObjectInfo;
    c.Field<&Info::referenceCount>("referenceCount", Marks::Read);
    c.Field<&Info::rawObject>("rawObject", Marks::Read);
    c.Field<&Info::assetName>("assetName", Marks::Read);
    c.Field<&Info::instanceObjects>("instanceObjects", Marks::Read);
    c.Field<&Info::instanceObjectNames>("instanceObjectNames", Marks::Read);
}

REGISTER(Detail::XAssetBundleInfo, Counted)
{
    using Info = Detail::XAssetBundleInfo;
    c.Field<&Info::bundleName>("bundleName", Marks::Read);
    c.Field<&Info::referenceCount>("referenceCount", Marks::Read);
    c.Field<&Info::newReferenceCount>("newReferenceCount", Marks::Read);
    c.Field<&Info::rawReferenceCount>("rawReferenceCount", Marks::Read);
    c.Field<&Info::destoryTime>("destoryTime", Marks::Read);
    c.Field<&Info::beginDestoryTime>("beginDestoryTime", Marks::Read);
    c.Field<&Info::doneFrame>("doneFrame", Marks::Read);
    c.Field<&Info::rootLoad>("rootLoad", Marks::Read);
    c.Field<&Info::parentNum>("parentNum", Marks::Read);
    c.Field<&Info::rawObjects>("rawObjects", Marks::Read);
}

namespace
{
constexpr const char* c_kind = "virad asset cache 1"; ///< what such a file says of itself

template <class Map, class K>
auto Lookup(const Map& map, const K& key)
{
    const auto found = map.find(key);
    // A missing key gives an empty value and adds nothing to the map. The result is a copy.
    return found == map.end() ? typename Map::mapped_type() : found->second;
}

// Plain fields of a record, for writing and reading alike

template <class Record, class F>
void EachField(Record& bundle, F&& field)
{
    // These names are also the keys in the file. A field added here is both written and read, and
    // a file without its key then counts as damaged, since reading asks for each one.
    field("bundleName", bundle.bundleName);
    field("referenceCount", bundle.referenceCount);
    field("newReferenceCount", bundle.newReferenceCount);
    field("rawReferenceCount", bundle.rawReferenceCount);
    field("destoryTime", bundle.destoryTime);
    field("beginDestoryTime", bundle.beginDestoryTime);
    field("doneFrame", bundle.doneFrame);
    field("rootLoad", bundle.rootLoad);
    field("parentNum", bundle.parentNum);
}

Ref<Detail> FromJson(const json& file)
{
    auto detail = New<Detail>();
    // Assets are read first, because the bundles refer to them by position.
    for (const json& entry : file.at("assets"))
    {
        auto info = New<Detail::XRawObjectInfo>();
        // A missing key or a value of the wrong type throws, which Deserialize turns into a null
        // result.
        entry.at("name").get_to(info->assetName);
        entry.at("references").get_to(info->referenceCount);
        entry.at("instances").get_to(info->instanceObjectNames);
        detail->p_XRawObjectInfos.push_back(std::move(info));
    }
    for (const json& entry : file.at("bundles"))
    {
        auto bundle = New<Detail::XAssetBundleInfo>();
        EachField(*bundle, [&](const char* name, auto& value) { entry.at(name).get_to(value); });
        // The checked access throws for a position outside the list, so a damaged file cannot lead
        // to a read past its end.
        for (const json& index : entry.at("assets"))
            bundle->rawObjects.push_back(detail->p_XRawObjectInfos.at(index.get<std::size_t>()));
        detail->p_XAssetBundleInfos.push_back(std::move(bundle));
    }
    return detail;
}
} // namespace

Ref<Detail> Detail::CreateAssetProfilerDetail()
{
    // While no game is running, taking a snapshot also clears the cache, so it is more than a
    // plain read.
    if (!Device::facts.gameRunning)
        AssetCache::ClearCache();
    // Grouped by raw asset in one pass, so that each asset below needs a single lookup instead of
    // a search through all instances.
    std::unordered_map<const AssetCache::RawObjectInfo*, std::vector<Ref<Object>>> instances;
    for (const auto& [id, instance] : AssetCache::AllInstanceObjectMap())
        instances[instance.m_RawInfo.get()].push_back(instance.m_InstanceObject);

    auto detail = New<Detail>();
    // Asset records under the bundle that owns them, kept until the bundles are listed further
    // down.
    std::unordered_map<const XAssetBundle*, std::vector<Ref<XRawObjectInfo>>> owned;
    for (const auto& [id, raw] : AssetCache::AllRawObjectMap())
    {
        auto info = New<XRawObjectInfo>();
        info->referenceCount = raw->m_ReferenceCount;
        info->rawObject = raw->m_Object;
        info->assetName = raw->m_AssetName;
        info->instanceObjects = Lookup(instances, raw.get());
        // This copy of the reference has to be made before the move below, which leaves info
        // empty. An asset without an owner appears in the asset list only.
        if (raw->m_Owner)
            owned[raw->m_Owner.get()].push_back(info);
        detail->p_XRawObjectInfos.push_back(std::move(info));
    }

    const AssetBundleManager* manager = AssetBundleManager::Instance();
    // Without a manager the snapshot still has its assets, and the list of bundles stays empty.
    if (!manager)
        return detail;
    for (const auto& [name, bundle] : manager->XAssetBundleMap())
    {
        auto info = New<XAssetBundleInfo>();
        info->bundleName = name;
        info->referenceCount = bundle->ReferenceCount;
        // This count comes from the manager, while the ones before and after it are the bundle's
        // own.
        info->newReferenceCount = manager->GetReferenceCount(name);
        info->rawReferenceCount = bundle->RawReferenceCount;
        info->destoryTime = bundle->DestoryTime;
        info->beginDestoryTime = bundle->BeginDestoryTime;
        info->doneFrame = bundle->LoadDoneFrame;
        info->rootLoad = manager->loadRootBundleNames().contains(name);
        // A bundle without an entry in the reverse map gets 0.
        info->parentNum = static_cast<std::int32_t>(Lookup(manager->loadReverseRefMap(), name).size());
        info->rawObjects = Lookup(owned, bundle.get());
        detail->p_XAssetBundleInfos.push_back(std::move(info));
    }
    return detail;
}

void Detail::Serialize(const std::string& path)
{
    // Takes a new snapshot for each call, whereas CSerialize writes the one it is called on.
    CreateAssetProfilerDetail()->CSerialize(path);
}

void Detail::CSerialize(const std::string& path) const
{
    json file = {{"kind", c_kind}, {"assets", json::array()}, {"bundles", json::array()}};
    std::unordered_map<const XRawObjectInfo*, std::size_t> places;
    for (const Ref<XRawObjectInfo>& info : p_XRawObjectInfos)
    {
        // The right side of an assignment is evaluated first, so the size is read before the new
        // key goes in: the first asset gets 0, the second 1, just as in the array.
        places[info.get()] = places.size();
        // A new snapshot has only objects here and one from a file has only names. Joining the two
        // lets either be written.
        std::vector<std::string> names = info->instanceObjectNames;
        // An instance that is gone gets an empty name, so that the number of instances stays
        // right.
        for (const Ref<Object>& instance : info->instanceObjects)
            names.push_back(instance ? instance->name() : "");
        file["assets"].push_back(
            {{"name", info->assetName}, {"references", info->referenceCount}, {"instances", names}});
    }
    for (const Ref<XAssetBundleInfo>& bundle : p_XAssetBundleInfos)
    {
        json entry = {{"assets", json::array()}};
        // The plain fields join the list of assets in the same JSON object, so none of them may be
        // called "assets".
        EachField(*bundle, [&](const char* name, const auto& value) { entry[name] = value; });
        // Throws if a bundle has a record that is not in the asset list. Both ways of making a
        // snapshot put each record there as well.
        for (const Ref<XRawObjectInfo>& info : bundle->rawObjects)
            entry["assets"].push_back(places.at(info.get()));
        file["bundles"].push_back(std::move(entry));
    }
    // Bytes that are not valid UTF-8 are replaced, as dump would otherwise throw and one odd name
    // would cost the whole file. The -1 puts everything on one line.
    OrThrow(Files::Write(path, file.dump(-1, ' ', false, json::error_handler_t::replace)));
}

Ref<Detail> Detail::Deserialize(const std::string& path)
{
    // A file that cannot be read throws, while text that is not JSON becomes a null value and ends
    // in a null result below.
    const json file = ParseJson(OrThrow(Files::ReadText(path))).ValueOr(json());
    // The test for an object has to come first: value() throws on other kinds of JSON, and this
    // line is outside the try block.
    if (!file.is_object() || file.value("kind", json()) != c_kind)
        return nullptr;
    try
    {
        // It is all or nothing: if an entry fails, the records read so far are dropped with it.
        return FromJson(file);
    }
    catch (const std::exception&)
    {
        return nullptr; // damaged
    }
}

Detail::XAssetBundleInfo* Detail::FindXAssetBundleInfoByRawInfo(const XRawObjectInfo* info) const
{
    // Records are compared by address, so info has to come from this same snapshot; an equal
    // record from another one is not found. An asset without an owner gives null.
    for (const Ref<XAssetBundleInfo>& bundle : p_XAssetBundleInfos)
        if (std::ranges::find(bundle->rawObjects, info, &Ref<XRawObjectInfo>::get) !=
            bundle->rawObjects.end())
            return bundle;
    return nullptr;
}

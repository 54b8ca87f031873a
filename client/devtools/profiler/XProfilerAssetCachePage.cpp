/*
 * Copies the two maps of the asset cache into two tables, one of loaded assets and one of their
 * instances. Bind sets up the columns, and Refresh builds all rows anew and lets each table sort
 * its own. The cells show the values copied at the last Refresh, not later changes in the cache.
 */
#include "client/devtools/profiler/XProfilerAssetCachePage.h"

#include "client/assets/AssetCache.h"
#include "engine/io/Text.h"
#include "engine/objects/Register.h"

using AssetManagement::AssetCache;

REGISTER(XProfilerAssetCachePage, Component) {}

void XProfilerAssetCachePage::Bind()
{
    // Both tables share this action, so choosing a sort column in either one rebuilds both.
    const Action<> refresh(this, &XProfilerAssetCachePage::Refresh);
    // The shares add up to 1, with columns ending at 0.48, 0.58, 0.82 and 1. The owner is a plain
    // character pointer, so its order goes through a string_view to compare the text and not the
    // addresses.
    m_RawObjectList.Bind(
        *this, "Horizontal Layout/ListView",
        {{{"name", "资源", 0.48f}, [](const Asset& row) { return row.name; }, By<&Asset::name>},
         {{"num", "引用", 0.1f},
          [](const Asset& row) { return ToText(row.references); },
          By<&Asset::references>},
         {{"type", "类型", 0.24f}, [](const Asset& row) { return row.type; }, By<&Asset::type>},
         {{"owner", "来源", 0.18f},
          [](const Asset& row) { return std::string(row.owner); },
          By<[](const Asset& row) { return std::string_view(row.owner); }>}},
        refresh);
    m_InstanceObjectList.Bind(
        *this, "Horizontal Layout/ListView_2",
        {{{"name", "实例", 0.7f}, [](const Instance& row) { return row.name; }, By<&Instance::name>},
         {{"id", "编号", 0.3f}, [](const Instance& row) { return ToText(row.id); }, By<&Instance::id>}},
        refresh);
}

void XProfilerAssetCachePage::Refresh()
{
    std::vector<Asset> assets;
    // An entry without an object is still listed, with an empty type. The owner column only tells
    // whether the entry has an owner, not which one.
    for (const auto& [id, info] : AssetCache::AllRawObjectMap())
        assets.push_back({info->m_AssetName,
                          info->m_Object ? std::string(info->m_Object->classRecord().name()) : "",
                          info->m_ReferenceCount, info->m_Owner ? "AssetBundle" : "Local"});
    m_RawObjectList.Show(std::move(assets));

    std::vector<Instance> instances;
    // The name is read from the object itself, so an entry whose object is gone has to be left
    // out.
    for (const auto& [id, info] : AssetCache::AllInstanceObjectMap())
        if (info.m_InstanceObject)
            instances.push_back({info.m_InstanceObject->name(), id, info.m_InstanceObject});
    m_InstanceObjectList.Show(std::move(instances));
}

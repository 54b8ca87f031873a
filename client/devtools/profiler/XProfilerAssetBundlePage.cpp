/*
 * Lists the bundles held by the asset bundle manager in a table of three columns. Bind describes
 * for each column its heading, its text and its order. Refresh gathers the bundles from the
 * manager's map and has the table sort and draw them, at the start, at each interval and when a
 * sort column is chosen.
 */
#include "client/devtools/profiler/XProfilerAssetBundlePage.h"

#include "client/assets/AssetBundleManager.h"
#include "engine/io/Text.h"
#include "engine/objects/Register.h"

using namespace AssetManagement;

REGISTER(XProfilerAssetBundlePage, Component) {}

void XProfilerAssetBundlePage::Bind()
{
    using Row = Ref<XAssetBundle>;
    // A cell with two numbers is ranked by the first alone, so "3 / 1" comes before "2 / 9". Names
    // run from the end of the alphabet, as the greater comes first.
    m_AssetBundleList.Bind(
        *this, "Horizontal Layout/ListView",
        {{{"name", "资源包", 0.6f},
          [](const Row& bundle) { return bundle->BundleName; },
          By<&XAssetBundle::BundleName>},
         {{"num", "引用 / 资源引用", 0.2f},
          [](const Row& bundle)
          { return Format("{0} / {1}", bundle->ReferenceCount, bundle->RawReferenceCount); },
          By<&XAssetBundle::ReferenceCount>},
         {{"time", "卸载时间 / 设置", 0.2f},
          [](const Row& bundle)
          { return Format("{0} / {1}", bundle->BeginDestoryTime, bundle->DestoryTime); },
          By<&XAssetBundle::BeginDestoryTime>}},
        {this, &XProfilerAssetBundlePage::Refresh});
}

void XProfilerAssetBundlePage::Refresh()
{
    const AssetBundleManager* manager = AssetBundleManager::Instance();
    // Without a manager the rows of the last refresh stay on show.
    if (!manager)
        return;
    std::vector<Ref<XAssetBundle>> bundles;
    for (const auto& [name, bundle] : manager->XAssetBundleMap())
        bundles.push_back(bundle);
    m_AssetBundleList.Show(std::move(bundles));
}

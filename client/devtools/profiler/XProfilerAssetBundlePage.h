#pragma once

#include "client/assets/XAssetBundle.h"
#include "client/devtools/profiler/ProfilerList.h"
#include "client/devtools/profiler/ProfilerPage.h"

/// Lists the loaded bundles with what keeps them loaded.
class XProfilerAssetBundlePage : public ProfilerPage
{
    REGISTERED(XProfilerAssetBundlePage)

protected:
    void Bind() override;
    void Refresh() override;

private:
    ProfilerTable<Ref<AssetManagement::XAssetBundle>> m_AssetBundleList;
};

#pragma once

#include "client/devtools/profiler/ProfilerList.h"
#include "client/devtools/profiler/ProfilerPage.h"
#include "client/net/NetworkProfiler.h"

class Text;

/// Lists the requests to the game server and its pushes, and switches their counting on.
class XProfilerNetworkPage : public ProfilerPage
{
    REGISTERED(XProfilerNetworkPage)

protected:
    void Bind() override;
    void Refresh() override;

private:
    ProfilerTable<Network::NetworkProfiler::InvokeInfo> m_InvokeList;
    ProfilerTable<Network::NetworkProfiler::CallInfo> m_CallList;
    Ref<Text> m_TotalText;
};

#pragma once

#include "client/core/ObjectPool.h"
#include "client/devtools/profiler/ProfilerList.h"
#include "client/devtools/profiler/ProfilerPage.h"

/// Lists the pools of plain objects, and what waits in the chosen one.
class XProfilerObjectPoolTypedPage : public ProfilerPage
{
    REGISTERED(XProfilerObjectPoolTypedPage)

protected:
    void Bind() override;
    void Refresh() override;

private:
    struct Pool
    {
        std::string element; ///< its type
        int active, inactive;
    };
    ProfilerTable<Pool> m_AllObjectPoolList;
    ProfilerTable<std::string> m_PoolObjectList;
};

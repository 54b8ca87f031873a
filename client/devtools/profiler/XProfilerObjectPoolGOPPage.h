#pragma once

#include "client/assets/GameObjectPool.h"
#include "client/devtools/profiler/ProfilerList.h"
#include "client/devtools/profiler/ProfilerPage.h"

/// Lists the named pools of scene objects, and what waits in the chosen one.
class XProfilerObjectPoolGOPPage : public ProfilerPage
{
    REGISTERED(XProfilerObjectPoolGOPPage)

protected:
    void Bind() override;
    void Refresh() override;

private:
    struct Pool
    {
        std::string name;
        Ref<GameObjectPool> pool;
    };
    struct Waiting
    {
        std::string name;
        std::size_t count;
    };
    ProfilerTable<Pool> m_AllObjectPoolList;
    ProfilerTable<Waiting> m_PoolObjectTypeList;
};

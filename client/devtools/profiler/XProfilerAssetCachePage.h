/*
 * Keeps rows of two kinds, each in a table of its own, which Bind sets up and Refresh fills.
 */
#pragma once

#include "client/devtools/profiler/ProfilerList.h"
#include "client/devtools/profiler/ProfilerPage.h"

/// Lists the loaded assets, and the copies made of them.
class XProfilerAssetCachePage : public ProfilerPage
{
    REGISTERED(XProfilerAssetCachePage)

protected:
    void Bind() override;
    void Refresh() override;

private:
    struct Asset
    {
        std::string name, type;
        std::int32_t references;
        // Points to a string literal, so the row has nothing to free.
        const char* owner;
    };
    struct Instance
    {
        std::string name;
        // The key of the instance in the cache's map.
        int id;
        Ref<Object> object;
    };

    ProfilerTable<Asset> m_RawObjectList;
    ProfilerTable<Instance> m_InstanceObjectList;
};

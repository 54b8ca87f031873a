#pragma once

#include "client/devtools/profiler/ProfilerList.h"
#include "engine/lua/LuaState.h"

/// Lists what takes up the scripts' memory, as they measure it themselves. It asks anew whenever it appears.
class XProfilerLuaMemoryPage : public Component
{
    REGISTERED(XProfilerLuaMemoryPage)

protected:
    void Start() override;
    void OnEnable() override;

private:
    struct Entry
    {
        std::string name, pointer, usedIn;
        std::int64_t size = 0, type = 0;
    };
    void Refresh();

    ProfilerTable<Entry> m_List;
};

/*
 * Tallies what the running game holds: scene objects and their components, cached assets with
 * their reference counts, open files and allocated memory. Totals and named entries share one map,
 * so two tallies can be compared key by key.
 */
#include "client/devtools/reports/Census.h"

#include "client/assets/AssetCache.h"
#include "engine/device/Device.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"

#include <filesystem>

REGISTER(Census)
{
    c.Operation<&Census::Take>("Take");
}

std::map<std::string, std::int32_t> Census::Take()
{
    std::map<std::string, std::int32_t> counts;
    Scenes::ForEachObject(
        [&](const SceneObject& object)
        {
            counts["objects"]++;
            counts["object " + object.name()]++;
            for (const Component* component : object.components())
            {
                counts["components"]++;
                counts["component " + std::string(component->classRecord().name())]++;
            }
        });
    for (const auto& [id, asset] : AssetManagement::AssetCache::AllRawObjectMap())
    {
        counts["assets"]++;
        counts["references"] += asset->m_ReferenceCount;
        // Assets that share a name add up in one entry.
        counts["asset " + asset->m_AssetName] += asset->m_ReferenceCount;
    }
    std::error_code isMissing; // where a system has no such folder
    for (std::filesystem::directory_iterator file("/proc/self/fd", isMissing), end; file != end;
         file.increment(isMissing))
        counts["files"]++;
    // Whole KiB: 2,500,000 allocated bytes give 2441.
    counts["memory"] = static_cast<std::int32_t>(Device::memory().allocated / 1024);
    return counts;
}

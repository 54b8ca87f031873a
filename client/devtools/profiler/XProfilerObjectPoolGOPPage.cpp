/*
 * Fills one table with the pools of the manager and, when a pool is chosen there, a second one
 * with the object names in it and how many wait under each. Refresh rebuilds only the first table.
 */
#include "client/devtools/profiler/XProfilerObjectPoolGOPPage.h"

#include "client/assets/GopManager.h"
#include "engine/io/Text.h"
#include "engine/objects/Register.h"

REGISTER(XProfilerObjectPoolGOPPage, Component) {}

void XProfilerObjectPoolGOPPage::Bind()
{
    // Serves both as the cell's text and as the sort key, so the two cannot disagree. A row
    // without a pool counts as 0.
    static constexpr auto count = [](const Pool& row) { return row.pool ? row.pool->typeCount() : 0; };
    m_AllObjectPoolList.Bind(
        *this, "Horizontal Layout/ListView",
        {{{"name", "对象池", 0.7f}, [](const Pool& row) { return row.name; }, By<&Pool::name>},
         {{"num", "名称数", 0.3f}, [](const Pool& row) { return ToText(count(row)); }, By<count>}},
        {this, &XProfilerObjectPoolGOPPage::Refresh});
    m_PoolObjectTypeList.Bind(*this, "Horizontal Layout/ListView_2",
                              {{{"name", "对象", 0.7f}, [](const Waiting& row) { return row.name; }},
                               {{"num", "空闲", 0.3f}, [](const Waiting& row) { return ToText(row.count); }}},
                              {});
    // The pool is read at the moment of the choice, so the second table keeps those figures until
    // another choice is made.
    m_AllObjectPoolList.onChoose = [this](const Pool& chosen)
    {
        std::vector<Waiting> waiting;
        if (chosen.pool)
            for (const auto& [name, objects] : chosen.pool->poolMap())
                waiting.push_back({name, objects.size()});
        m_PoolObjectTypeList.Show(std::move(waiting));
    };
}

void XProfilerObjectPoolGOPPage::Refresh()
{
    std::vector<Pool> pools;
    // Without a manager an empty list is shown, which removes the earlier rows.
    if (const GopManager* manager = GopManager::Instance())
        for (const auto& [name, pool] : manager->allPool())
            pools.push_back({name, pool});
    m_AllObjectPoolList.Show(std::move(pools));
}

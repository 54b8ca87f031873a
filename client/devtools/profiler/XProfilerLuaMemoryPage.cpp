/*
 * Runs a measuring function in the scripts, copies each entry of the table it returns into a row
 * of its own, and hands the rows to a table view. Start binds the columns and loads the first
 * rows; later appearances load them again. The helpers on top only turn raw values into cell text.
 */
#include "client/devtools/profiler/XProfilerLuaMemoryPage.h"

#include "client/scripts/LuaEnvironment.h"
#include "engine/io/Text.h"
#include "engine/io/Utf8.h"
#include "engine/objects/Register.h"

REGISTER(XProfilerLuaMemoryPage, Component) {}

namespace
{
// Kinds count from 1, so 2 gives "REGISTRY", while 0 or 5 lies outside the names and is shown as
// the number itself.
std::string KindName(std::int64_t type)
{
    constexpr std::array TYPE_NAME = {"GLOBAL", "REGISTRY", "UPVALUE", "LOCAL"};
    return type >= 1 && type <= std::int64_t(TYPE_NAME.size()) ? TYPE_NAME[std::size_t(type - 1)]
                                                               : ToText(type);
}

/// Without the folder that all of them lie in, and never endless.
std::string Shortened(std::string text)
{
    // Lengths are in UTF-16 units: a text of 1000 stays whole, one of 1001 is cut to its first
    // 100.
    constexpr std::size_t c_longest = 1000, c_shown = 100;
    const std::string& folder = LuaLoader::LuaPath();
    // An empty folder would be found at position 0 for ever, hence the check before the search.
    for (std::size_t at; !folder.empty() && (at = text.find(folder)) != text.npos;)
        text.erase(at, folder.size());
    return Utf8::Utf16Length(text) > c_longest ? std::string(Utf8::Utf16Prefix(text, c_shown)) : text;
}
} // namespace

void XProfilerLuaMemoryPage::Start()
{
    m_List.Bind(
        *this, "Horizontal Layout/ListView",
        {{{"1", "名称", 0.26f}, [](const Entry& row) { return row.name; }, By<&Entry::name>},
         {{"2", "大小", 0.1f}, [](const Entry& row) { return ToText(row.size); }, By<&Entry::size>},
         {{"3", "类别", 0.12f}, [](const Entry& row) { return KindName(row.type); }, By<&Entry::type>},
         {{"4", "地址", 0.16f}, [](const Entry& row) { return row.pointer; }, By<&Entry::name>},
         {{"5", "引用处", 0.36f}, [](const Entry& row) { return Shortened(row.usedIn); }, By<&Entry::name>}},
        [self = Ref<XProfilerLuaMemoryPage>(this)]
        {
            if (self)
                self->m_List.Sort();
        });
    Refresh();
}

void XProfilerLuaMemoryPage::OnEnable()
{
    // Until Start has bound the list there is no view to fill, and Start does the first refresh
    // itself.
    if (m_List.view())
        Refresh();
}

void XProfilerLuaMemoryPage::Refresh()
{
    // While the scripts are not running, the rows shown last stay; the same goes for a call that
    // returns nothing.
    if (!LuaEnvironment::Instance() || !LuaState::isOpen())
        return;
    const std::vector<LuaValue> results = LuaState::Run("return perf.snapshot()", "chunk");
    if (results.empty())
        return;
    std::vector<Entry> entries;
    LuaTable(results.front())
        .ForEach<std::int64_t, LuaTable>(
            [&](std::int64_t, const LuaTable& entry)
            {
                // The values go to the members by position, so this order must follow that of
                // Entry. Two strings swapped here would still compile.
                entries.push_back({entry.Get<std::string>("name"), entry.Get<std::string>("pointer"),
                                   entry.Get<std::string>("used_in"), entry.Get<std::int64_t>("size"),
                                   entry.Get<std::int64_t>("type")});
            });
    m_List.ShowUnsorted(std::move(entries));
}

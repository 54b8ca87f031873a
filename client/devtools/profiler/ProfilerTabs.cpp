/*
 * Turns a list of titles and page templates into working tabs. Each constructor gives the base
 * class the path of its list and its pairs, and the rest is shared. Start finds the viewport and
 * the list, and the rows that the list renders go to ShowTab, which writes the title and hooks the
 * button. A selected button hands its template's name to the viewport as the active view.
 */
#include "client/devtools/profiler/ProfilerTabs.h"

#include "client/devtools/profiler/Part.h"
#include "client/gui/controls/XButton.h"
#include "client/gui/lists/XListView.h"
#include "client/gui/views/XViewport.h"
#include "engine/objects/Register.h"
#include "engine/ui/Text.h"

using XGUI::XButton;
using XGUI::XListView;
using XGUI::XViewport;

REGISTER(XProfilerMainView, Component) {}
REGISTER(XProfilerAssetPage, Component) {}
REGISTER(XProfilerObjectPoolPage, Component) {}
REGISTER(XProfilerLuaPage, Component) {}

// The order matters: the first entry, here DeviceInfo, is the one that opens by itself.
XProfilerMainView::XProfilerMainView()
    : ProfilerTabs("ListView", {{"设备信息", "DeviceInfo"},
                                {"功能视图", "ModuleAllView"},
                                {"日志", "LoggerPage"},
                                {"网络", "NetworkPage"},
                                {"资源", "AssetPage"},
                                {"对象池", "ObjectPoolPage"},
                                {"LUA", "LuaPage"},
                                {"调试", "DebugPage"}})
{
}

XProfilerAssetPage::XProfilerAssetPage()
    : ProfilerTabs("Tabs", {{"AssetCache", "AssetCachePage"}, {"AssetBundle", "AssetBundlePage"}})
{
}

XProfilerObjectPoolPage::XProfilerObjectPoolPage()
    : ProfilerTabs("Tabs", {{"TypedPool", "ObjectPoolTypedPage"}, {"GOP", "ObjectPoolGOPPage"}})
{
}

XProfilerLuaPage::XProfilerLuaPage() : ProfilerTabs("Tabs", {{"Memory", "LuaMemoryPage"}}) {}

void ProfilerTabs::Start()
{
    m_pages = &Part<XViewport>(*this, "Viewport");
    auto& list = Part<XListView>(*this, m_listPath);
    list.onUpdateRenderer()->AddListener(
        [self = Ref<ProfilerTabs>(this)](XListView::ListItemRenderer* item)
        {
            if (self && item->gameObject())
                self->ShowTab(*item->gameObject(), item->index());
        });
    // The count is set last, because rendering a row needs both the listener and m_pages.
    list.setDataCount(static_cast<int>(m_tabs.size()));
}

void ProfilerTabs::ShowTab(SceneObject& row, int index)
{
    const auto& [title, page] = m_tabs.at(static_cast<std::size_t>(index));
    if (Text* text = EngineExtension::FindComponent<Text>(*row.transform(), "Text"))
        text->setText(title);
    auto* button = row.GetComponent<XButton>();
    if (!button)
        return;
    // A row can be rendered again for another index, and a listener left from before would still
    // switch to the old page.
    button->onSelect->RemoveAllListeners();
    // It holds its own copy of the page name and its own reference to the viewport, so it does not
    // reach through this component. It has to be added before the first tab is selected below, or
    // that selection would open nothing.
    button->onSelect->AddListener(
        [pages = m_pages, page]
        {
            if (pages)
                pages->setActiveView(page);
        });
    // The first one opens by itself, but no other that the player has chosen meanwhile goes for it.
    if (index == 0 && m_pages && m_pages->activeView().empty())
        button->setIsSelected(true);
}

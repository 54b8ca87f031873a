#pragma once

#include "engine/objects/Component.h"

namespace XGUI
{
class XListView;
class XViewport;
} // namespace XGUI

/// A row of tabs over an area that shows the page of the selected one.
class ProfilerTabs : public Component
{
public:
    /// Its title, and the template of its page.
    using Tab = std::array<std::string, 2>;
    const std::vector<Tab>& m_MenuList() const { return m_tabs; }

protected:
    ProfilerTabs(std::string listPath, std::vector<Tab> tabs)
        : m_listPath(std::move(listPath))
        , m_tabs(std::move(tabs))
    {
    }
    void Start() override;

private:
    void ShowTab(SceneObject& row, int index);

    const std::string m_listPath;
    const std::vector<Tab> m_tabs;
    Ref<XGUI::XViewport> m_pages;
};

/// The overlay's window.
class XProfilerMainView : public ProfilerTabs
{
    REGISTERED(XProfilerMainView)
public:
    XProfilerMainView();
};

class XProfilerAssetPage : public ProfilerTabs
{
    REGISTERED(XProfilerAssetPage)
public:
    XProfilerAssetPage();
};

class XProfilerObjectPoolPage : public ProfilerTabs
{
    REGISTERED(XProfilerObjectPoolPage)
public:
    XProfilerObjectPoolPage();
};

class XProfilerLuaPage : public ProfilerTabs
{
    REGISTERED(XProfilerLuaPage)
public:
    XProfilerLuaPage();
};

/*
 * Loads the panels of a page on demand and puts each under its own parent. AddPanel only records a
 * panel; enabling starts a load for those without an object, and Loaded passes each finished one
 * to OnComplete, which creates the object and raises onPanelInit. Disabling or clearing detaches
 * from running loads, so their results are ignored.
 */
#include "client/gui/views/XViewPanels.h"

#include "client/assets/AssetUtility.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

using namespace XGUI;
using namespace AssetManagement;

REGISTER(XViewPanels::PanelInfo, Counted)
{
    c.Field<&XViewPanels::PanelInfo::panelName>("panelName", Marks::ReadWrite);
    c.Field<&XViewPanels::PanelInfo::assetName>("assetName", Marks::ReadWrite);
    c.Field<&XViewPanels::PanelInfo::gameObject>("gameObject", Marks::ReadWrite);
    c.Field<&XViewPanels::PanelInfo::parentTransform>("parentTransform", Marks::ReadWrite);
}

REGISTER(XViewPanels, Component)
{
    c.Property<&XViewPanels::onPanelInit>("onPanelInit");
    c.Operation<&XViewPanels::AddPanel>("AddPanel");
    c.Operation<&XViewPanels::EnabledDisablePanel>("EnabledDisablePanel");
    c.Operation<&XViewPanels::Clear>("Clear");
}

bool XViewPanels::AddPanel(const std::string& name, const std::string& assetName, Transform* parent)
{
    // The lookup creates a null entry for a new name, so a panel found here means that the name is
    // taken.
    Ref<PanelInfo>& panel = m_Panels[name];
    if (panel)
    {
        Log::Error(Format("XViewPanels.AddPanel  重复增加面板 name={0} assetName={1} parent={2}", name,
                          assetName, parent ? parent->name() : ""));
        return false;
    }
    panel = New<PanelInfo>();
    panel->panelName = name;
    panel->assetName = assetName;
    panel->parentTransform = parent;
    return true;
}

void XViewPanels::EnabledDisablePanel(bool isEnabled)
{
    // Only a change has an effect. A panel added while enabled therefore waits until this is
    // disabled and enabled again.
    if (std::exchange(m_IsEnabled, isEnabled) == isEnabled)
        return;
    if (!isEnabled)
        return StopLoads();
    for (const auto& [name, panel] : m_Panels)
        if (!panel->gameObject)
            Load(*panel);
}

void XViewPanels::Load(PanelInfo& panel)
{
    // Stored before listening, because Loaded finds its panels by comparing loaders.
    panel.m_loader = AssetUtility::LoadAsset<SceneObject>(panel.assetName);
    if (panel.m_loader)
        panel.m_loader->onComplete.Add(this, &XViewPanels::Loaded);
}

void XViewPanels::Loaded(AssetInternalLoader* loader)
{
    const auto panels = m_Panels; // scripts may clear them
    for (const auto& [name, panel] : panels)
    {
        // Panels with the same asset may share the loader.
        if (panel->m_loader != loader)
            continue;
        // Cleared before scripts run. If two panels share a loader, the first call serves both,
        // and a further call finds no match.
        panel->m_loader = nullptr;
        if (loader->Error().empty())
            OnComplete(*panel, *loader);
        else
            Log::Error(Format("XViewPanels.LoadCoroutine  error={0}", loader->Error()));
    }
}

void XViewPanels::OnComplete(PanelInfo& panelInfo, AssetInternalLoader& loader)
{
    panelInfo.gameObject = loader.Instantiate<SceneObject>(panelInfo.parentTransform);
    if (m_OnPanelInit)
        m_OnPanelInit->Invoke(panelInfo.panelName, panelInfo.gameObject);
}

void XViewPanels::StopLoads()
{
    for (const auto& [name, panel] : m_Panels)
        if (Ref<AssetInternalLoader> loader = std::exchange(panel->m_loader, nullptr))
            loader->onComplete.Remove(this, &XViewPanels::Loaded);
}

void XViewPanels::Clear()
{
    // Comes first, so that no load completes for a panel that is being removed.
    StopLoads();
    for (const auto& [name, panel] : std::exchange(m_Panels, {}))
    {
        if (panel->gameObject)
            AssetUtility::DestroyAsset(panel->gameObject);
        panel->gameObject = nullptr;
        panel->parentTransform = nullptr;
    }
}

void XViewPanels::OnDestroy()
{
    Clear();
    m_OnPanelInit->RemoveAllListeners();
    m_OnPanelInit = nullptr;
}

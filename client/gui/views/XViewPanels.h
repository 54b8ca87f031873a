#pragma once

#include "engine/objects/Event.h"
#include "engine/objects/SceneObject.h"

namespace AssetManagement
{
class AssetInternalLoader;
}

namespace XGUI
{

/// The parts of a page that load by themselves, each to a place of its own.
class XViewPanels : public Component
{
    REGISTERED(XViewPanels)

public:
    using ViewPanelsEvent = Event<std::string, SceneObject*>;

    class PanelInfo : public Counted
    {
        REGISTERED(PanelInfo)

    public:
        std::string panelName;
        std::string assetName;
        Ref<SceneObject> gameObject; ///< none until it is loaded
        Ref<Transform> parentTransform;

    private:
        friend class XViewPanels;

        Ref<AssetManagement::AssetInternalLoader> m_loader;
    };

    /// False for a name that is taken. Loads nothing yet.
    bool AddPanel(const std::string& name, const std::string& assetName, Transform* parent);
    /// Loads the panels that are missing, all at once, or stops that.
    void EnabledDisablePanel(bool isEnabled);
    void Clear();

    /// A panel is there.
    ViewPanelsEvent* onPanelInit() const { return m_OnPanelInit; }

protected:
    void OnDestroy() override;
    virtual void OnComplete(PanelInfo& panelInfo, AssetManagement::AssetInternalLoader& loader);

private:
    void Load(PanelInfo& panel);
    void Loaded(AssetManagement::AssetInternalLoader* loader);
    void StopLoads();

    std::map<std::string, Ref<PanelInfo>> m_Panels;
    bool m_IsEnabled = false;
    Ref<ViewPanelsEvent> m_OnPanelInit = New<ViewPanelsEvent>();
};

} // namespace XGUI

#pragma once

#include "engine/objects/Event.h"
#include "engine/objects/SceneObject.h"

namespace AssetManagement
{
class AssetInternalLoader;
}

namespace XGUI
{

/// Parts of a page that are loaded separately, each with its own parent.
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
        Ref<SceneObject> gameObject; ///< null until loaded
        Ref<Transform> parentTransform;

    private:
        friend class XViewPanels;

        Ref<AssetManagement::AssetInternalLoader> m_loader;
    };

    /// Adds a panel without loading it. False when the name is used.
    bool AddPanel(const std::string& name, const std::string& assetName, Transform* parent);
    /// Loads all missing panels, or cancels that.
    void EnabledDisablePanel(bool isEnabled);
    void Clear();

    /// Raised when a panel was loaded.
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

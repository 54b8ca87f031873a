#pragma once

#include "engine/assets/AssetRequest.h"
#include "engine/objects/Event.h"
#include "engine/ui/RectTransform.h"

namespace AssetManagement
{
class AssetInternalLoader;
}
class CanvasGroup;

namespace XGUI
{

/// Shows one page at a time. Pages are loaded at the first use and kept.
class XViewport : public Component
{
    REGISTERED(XViewport)

public:
    /// How other pages are hidden.
    enum class ActiveType : std::int32_t
    {
        Active = 0, ///< moved far away
        Layer = 1   ///< on a layer that no camera draws
    };
    enum class LoadType : std::int32_t
    {
        AssetManagement = 0,
        Resources = 1 ///< built into the package
    };
    using ViewportChangeEvent = Event<std::string, SceneObject*>;

    class ViewportInfo : public Counted
    {
        REGISTERED(ViewportInfo)

    public:
        std::string m_AssetName;
        Ref<SceneObject> m_GameObject; ///< null until loaded

        // Created at the first use. The page may have further canvas groups.
        RectTransform* rectTransform() const;
        CanvasGroup* canvasGroup();

    private:
        Ref<CanvasGroup> m_CanvasGroup;
    };

    bool fadeTween = true;    ///< whether pages fade in
    bool waitComplete = true; ///< whether `onChange` is raised after the fade instead of before
    float TweenTime = 0.25f;  ///< duration of the fade, in seconds
    ActiveType activeType = ActiveType::Active;

    /// Asset name of the current page. Setting it loads and shows a page.
    const std::string& activeView() const { return m_ActiveView; }
    void setActiveView(const std::string& name);
    const std::string& lastView() const { return m_LastView; }
    bool loading() const { return m_loader || m_request; }
    /// Null for a page that was never requested.
    ViewportInfo* GetViewInfo(const std::string& name) const;
    /// Hides the last page.
    void lastPrefabFade();
    /// Allows setting the same name again.
    void ResetActiveName() { m_ActiveView.clear(); }

    /// Raised with name and object of the new page.
    ViewportChangeEvent* onChange() const { return m_OnChange; }

    /// Set by the code that shows the loading animation.
    static inline void (*showLoading)(SceneObject& at,
                                      AssetManagement::AssetInternalLoader& loader) = nullptr;

protected:
    void OnDestroy() override;

private:
    void LoadView();
    void StopLoad();
    void AssetLoaded(AssetManagement::AssetInternalLoader* handle);
    void ResourceLoaded(AssetRequest* request);
    void ViewLoaded(SceneObject* page);
    void ShowView(ViewportInfo& view);
    void FadeIn(ViewportInfo& view);
    void FadedIn(ViewportInfo& view);
    void SetShown(ViewportInfo& view, bool shown) const;
    void Hide(ViewportInfo& view) const;
    void HideOthers() const;

    LoadType m_LoadType = LoadType::AssetManagement;
    std::map<std::string, Ref<ViewportInfo>> m_Views;
    std::string m_ActiveView;
    std::string m_LastView;
    // At most one of them is set.
    Ref<AssetManagement::AssetInternalLoader> m_loader;
    Ref<AssetRequest> m_request;
    bool m_hasFailed = false; ///< whether setting the same name again tries again
    Ref<ViewportChangeEvent> m_OnChange = New<ViewportChangeEvent>();
};

} // namespace XGUI

ENUMERATION(XGUI::XViewport::ActiveType)
ENUMERATION(XGUI::XViewport::LoadType)

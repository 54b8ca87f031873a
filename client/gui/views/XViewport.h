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

/// Shows one page at a time. Each is loaded when it is first wanted, and kept.
class XViewport : public Component
{
    REGISTERED(XViewport)

public:
    /// How pages that are not shown stay out of sight.
    enum class ActiveType : std::int32_t
    {
        Active = 0, ///< far away
        Layer = 1   ///< on the layer that no camera draws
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
        Ref<SceneObject> m_GameObject; ///< none until it is loaded

        // Both are added at the first need. The fade group is one of its own.
        RectTransform* rectTransform() const;
        CanvasGroup* canvasGroup();

    private:
        Ref<CanvasGroup> m_CanvasGroup;
    };

    bool fadeTween = true;    ///< pages fade in
    bool waitComplete = true; ///< tells about a page when it has faded in rather than before
    float TweenTime = 0.25f;  ///< seconds of the fade
    ActiveType activeType = ActiveType::Active;

    /// The asset name of the page. Setting it loads and shows that page.
    const std::string& activeView() const { return m_ActiveView; }
    void setActiveView(const std::string& name);
    const std::string& lastView() const { return m_LastView; }
    bool loading() const { return m_loader || m_request; }
    /// None for a page that was never wanted.
    ViewportInfo* GetViewInfo(const std::string& name) const;
    /// Hides the page before.
    void lastPrefabFade();
    /// The same name can be set once more then.
    void ResetActiveName() { m_ActiveView.clear(); }

    ViewportChangeEvent* onChange() const { return m_OnChange; }

    /// Filled in by what shows that a page is loading.
    static inline void (*showLoading)(SceneObject& at,
                                      AssetManagement::AssetInternalLoader& loader) = nullptr;

protected:
    void OnDestroy() override;

private:
    void LoadView();
    void StopLoad();
    void AssetLoaded(AssetManagement::AssetInternalLoader* handle);
    void ResourceLoaded(AssetRequest* request);
    void ViewLoaded(Object* page);
    void ShowView(ViewportInfo& view);
    void FadeIn(ViewportInfo& view);
    void FadedIn(ViewportInfo& view);
    void SetShown(ViewportInfo& view, bool shown) const;

    LoadType m_LoadType = LoadType::AssetManagement;
    std::map<std::string, Ref<ViewportInfo>> m_Views;
    std::string m_ActiveView;
    std::string m_LastView;
    // At most one of them is there.
    Ref<AssetManagement::AssetInternalLoader> m_loader;
    Ref<AssetRequest> m_request;
    Ref<ViewportChangeEvent> m_OnChange = New<ViewportChangeEvent>();
};

} // namespace XGUI

ENUMERATION(XGUI::XViewport::ActiveType)
ENUMERATION(XGUI::XViewport::LoadType)

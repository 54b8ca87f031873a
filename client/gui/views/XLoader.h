#pragma once

#include "client/gui/views/ItemRenderer.h"
#include "client/gui/views/TemplateView.h"

namespace XGUI
{

/// A view that shows one copy of a template, loaded by its asset name. It loads one in its life.
class XLoader : public TemplateView
{
    REGISTERED(XLoader)

public:
    class LoaderItemRenderer : public ItemRenderer
    {
        REGISTERED(LoaderItemRenderer)
    };
    using LoaderEvent = Event<LoaderItemRenderer*>;

    Ref<LoaderItemRenderer> render; ///< none until the copy stands

    const std::string& templateAsset() const { return m_TemplateAsset; }
    void setTemplateAsset(const std::string& name) { m_TemplateAsset = name; }
    virtual void StartLoad();
    /// Tells the scripts to fill the copy anew.
    void ForceRefresh();

    LoaderEvent* onCreateRenderer() const { return m_OnCreateRenderer; }
    /// For scripts: after the copy was made and at each refresh.
    Event<>* onUpdateRendererLua() const { return m_OnUpdateRendererLua; }
    void ClearEvent() override;
    void OnDestroy() override;

protected:
    void OnLoadComplete() override;

    Ref<LoaderEvent> m_OnCreateRenderer = New<LoaderEvent>();
    Ref<Event<>> m_OnUpdateRendererLua = New<Event<>>();
};

} // namespace XGUI

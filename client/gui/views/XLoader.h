#pragma once

#include "client/gui/views/ItemRenderer.h"
#include "client/gui/views/TemplateView.h"

namespace XGUI
{

/// View that shows one copy of a template, loaded by asset name. It loads only once.
class XLoader : public TemplateView
{
    REGISTERED(XLoader)

public:
    class LoaderItemRenderer : public ItemRenderer
    {
        REGISTERED(LoaderItemRenderer)
    };
    using LoaderEvent = Event<LoaderItemRenderer*>;

    Ref<LoaderItemRenderer> render; ///< null until the copy was created

    const std::string& templateAsset() const { return m_TemplateAsset; }
    void setTemplateAsset(const std::string& name) { m_TemplateAsset = name; }
    virtual void StartLoad();
    /// Raises `onUpdateRendererLua`, so that scripts fill the copy again.
    void ForceRefresh();

    LoaderEvent* onCreateRenderer() const { return m_OnCreateRenderer; }
    /// Raised after the copy was created and at each refresh.
    Event<>* onUpdateRendererLua() const { return m_OnUpdateRendererLua; }
    void ClearEvent() override;
    void OnDestroy() override;

protected:
    void OnLoadComplete() override;

    Ref<LoaderEvent> m_OnCreateRenderer = New<LoaderEvent>();
    Ref<Event<>> m_OnUpdateRendererLua = New<Event<>>();
};

} // namespace XGUI

#pragma once

#include "client/gui/XView.h"
#include "engine/ui/RectTransform.h"

namespace AssetManagement
{
class AssetInternalLoader;
}

namespace XGUI
{

/// A view that shows one copy of a template, loaded by its asset name. It loads one in its life.
class XLoader : public XView
{
    REGISTERED(XLoader)

public:
    /// The copy, as scripts get to know it.
    class LoaderItemRenderer : public Counted
    {
        REGISTERED(LoaderItemRenderer)

    public:
        explicit LoaderItemRenderer(SceneObject& object);

        int instanceID() const { return m_InstanceID; }
        SceneObject* gameObject() const { return m_GameObject; }
        RectTransform* transform() const { return m_Transform; }
        void Destroy();

    private:
        int m_InstanceID; ///< outlives the object
        Ref<SceneObject> m_GameObject;
        Ref<RectTransform> m_Transform;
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
    /// The load is over; there is a template unless it failed.
    virtual void OnLoadComplete();

    Ref<LoaderEvent> m_OnCreateRenderer = New<LoaderEvent>();
    Ref<Event<>> m_OnUpdateRendererLua = New<Event<>>();
    Ref<SceneObject> m_Template;
    std::string m_TemplateAsset;
    Ref<AssetManagement::AssetInternalLoader> loader; ///< while it loads

private:
    void LoadDone(AssetManagement::AssetInternalLoader* handle);
    SceneObject* MakeInstance();
};

} // namespace XGUI

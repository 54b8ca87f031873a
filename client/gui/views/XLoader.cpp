/*
 * Shows a single copy of a loaded template. StartLoad begins the load; when it ends,
 * OnLoadComplete makes the copy, wraps it in `render`, and raises the creation event followed by
 * the refresh event.
 */
#include "client/gui/views/XLoader.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XLoader, TemplateView)
{
    c.Field<&XLoader::m_Template>("m_Template", Marks::Content);
    c.Field<&XLoader::m_TemplateAsset>("m_TemplateAsset", Marks::Content);
    c.Operation<&XLoader::StartLoad>("StartLoad");
    c.Operation<&XLoader::ForceRefresh>("ForceRefresh");
    c.Property<&XLoader::onCreateRenderer>("onCreateRenderer");
    c.Property<&XLoader::onUpdateRendererLua>("onUpdateRendererLua");
    c.Property<&XLoader::templateAsset, &XLoader::setTemplateAsset>("templateAsset");
    c.Field<&XLoader::render>("render", Marks::ReadWrite);
}

REGISTER(XLoader::LoaderItemRenderer, ItemRenderer) {}

void XLoader::StartLoad()
{
    // Does nothing during a load or once there is a template. After a failed load both are null,
    // so another call tries again.
    if (!m_Template && !loader)
        LoadTemplate();
}

void XLoader::OnLoadComplete()
{
    // The load has failed: `render` stays as it was and no event is raised.
    if (!m_Template)
        return;
    SceneObject* object = MakeCopy(transform());
    render = New<LoaderItemRenderer>();
    render->SetData(0, *object);
    object->SetActive(true); // components in it may request this object when they are created
    if (m_OnCreateRenderer)
        m_OnCreateRenderer->Invoke(render);
    // Comes after the creation event, so that its listeners can prepare the copy before it is
    // filled.
    ForceRefresh();
}

void XLoader::ForceRefresh()
{
    if (render && m_OnUpdateRendererLua)
        m_OnUpdateRendererLua->Invoke();
}

void XLoader::ClearEvent()
{
    XView::ClearEvent();
    Drop(m_OnCreateRenderer);
    Drop(m_OnUpdateRendererLua);
}

void XLoader::OnDestroy()
{
    ClearEvent(); // first, since listeners of the end may request the copy
    render = nullptr;
    TemplateView::OnDestroy();
}

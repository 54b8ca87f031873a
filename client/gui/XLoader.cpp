/*
 * Loads a template by asset name and shows one copy of it below the view. StartLoad asks for the
 * asset, LoadDone takes the template from the finished handle, and OnLoadComplete makes the copy,
 * wraps it in a record and tells the scripts. Listeners of onCreateRenderer have to be added
 * before the load ends, since that event is raised once, right after the copy is made.
 */
#include "client/gui/XLoader.h"

#include "client/assets/AssetCache.h"
#include "client/assets/AssetUtility.h"
#include "client/scene/PreCreateCachePool.h"
#include "engine/objects/Register.h"

using namespace XGUI;
using namespace AssetManagement;

REGISTER(XLoader, XView)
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

REGISTER(XLoader::LoaderItemRenderer, Counted)
{
    using Renderer = XLoader::LoaderItemRenderer;
    c.Property<&Renderer::instanceID>("instanceID");
    c.Property<&Renderer::gameObject>("gameObject");
    c.Property<&Renderer::transform>("transform");
    c.Operation<&Renderer::Destroy>("Destroy");
}

XLoader::LoaderItemRenderer::LoaderItemRenderer(SceneObject& object)
    : m_InstanceID(object.id())
    , m_GameObject(&object)
    , m_Transform(RectTransform::Of(object.transform()))
{
}

void XLoader::LoaderItemRenderer::Destroy()
{
    ::Destroy(m_GameObject);
}

void XLoader::StartLoad()
{
    // A template or a running load turns further calls into no-ops. A failed load leaves both
    // empty, so a later call tries again.
    if (m_TemplateAsset.empty() || m_Template || loader)
        return;
    loader = AssetUtility::LoadAsset<SceneObject>(m_TemplateAsset);
    if (loader)
        loader->onComplete.Add(this, &XLoader::LoadDone);
}

void XLoader::LoadDone(AssetInternalLoader* handle)
{
    // On an error the template stays null, and OnLoadComplete still runs to end the load.
    if (handle->Error().empty())
        m_Template = handle->GetRawObject<SceneObject>();
    OnLoadComplete();
}

void XLoader::OnLoadComplete()
{
    // Let go before the template is checked, so that a failed load does not block the next
    // StartLoad.
    loader = nullptr;
    if (!m_Template)
        return;
    SceneObject* object = MakeInstance();
    render = New<LoaderItemRenderer>(*object);
    object->SetActive(true); // what wakes up in it may ask for the record
    if (m_OnCreateRenderer)
        m_OnCreateRenderer->Invoke(render);
    ForceRefresh();
}

SceneObject* XLoader::MakeInstance()
{
    // A copy made ahead under the same asset name is preferred to a new one.
    SceneObject* ready = PreCreateCachePool::TryGetGameObject(m_TemplateAsset);
    if (!ready)
        return Instantiate(m_Template, transform());
    ready->transform()->SetParent(transform());
    // A pooled copy may still have the placement it had elsewhere, so it is put back to the origin
    // of its new parent, unrotated and at scale one.
    ready->transform()->SetLocal(c_zero, c_identity, c_one);
    if (RectTransform* rect = RectTransform::Of(ready->transform()))
        rect->setAnchoredPosition(Vector2(0));
    return ready;
}

void XLoader::ForceRefresh()
{
    // Without a copy there is nothing to fill, so early calls are ignored; OnLoadComplete calls
    // this once the copy stands.
    if (render && m_OnUpdateRendererLua)
        m_OnUpdateRendererLua->Invoke();
}

void XLoader::ClearEvent()
{
    XView::ClearEvent();
    // Drop leaves both events null, which is why they are checked before each Invoke.
    Drop(m_OnCreateRenderer);
    Drop(m_OnUpdateRendererLua);
}

void XLoader::OnDestroy()
{
    // The handler goes first, or a load that ends later would call into a destroyed view.
    if (loader)
        loader->onComplete.Remove(this, &XLoader::LoadDone);
    loader = nullptr;
    ClearEvent();
    render = nullptr;
    // The template may also come from content, so only one that AssetCache knows is given back.
    // With the name cleared too, a later StartLoad returns at once.
    if (m_Template && AssetCache::ContainsRawObject(m_Template))
    {
        AssetUtility::DestroyAsset(m_Template);
        m_Template = nullptr;
        m_TemplateAsset.clear();
    }
    XView::OnDestroy();
}

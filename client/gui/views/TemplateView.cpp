/*
 * Loads a template by asset name and makes copies of it for derived views. LoadTemplate starts the
 * load, LoadDone stores the result and then calls OnLoadComplete, where the derived view can call
 * MakeCopy.
 */
#include "client/gui/views/TemplateView.h"

#include "client/assets/AssetUtility.h"
#include "client/assets/PreCreateCachePool.h"
#include "client/core/EngineExtension.h"
#include "engine/objects/Register.h"
#include "engine/ui/RectTransform.h"

using namespace XGUI;
using namespace AssetManagement;

REGISTER(TemplateView, XView) {}

void TemplateView::LoadTemplate()
{
    if (m_TemplateAsset.empty())
        return;
    ForgetLoad();
    loader = AssetUtility::LoadAsset<SceneObject>(m_TemplateAsset);
    // Without a loader, OnLoadComplete is not called; the flag stops awaitsTemplate from staying
    // true.
    m_hasFailed = !loader;
    if (loader)
        loader->onComplete.Add(this, &TemplateView::LoadDone);
}

void TemplateView::LoadDone(AssetInternalLoader* handle)
{
    if (const auto loaded = HeldAsset<SceneObject>::Of(*handle); loaded && loaded.get() != m_Template.get())
    {
        // Copies of the old template go while it is still held. If the same template is loaded
        // again, they stay.
        ClearAll();
        m_Template = loaded;
    }
    m_hasFailed = !m_Template;
    // Reset before the call below, so that a load started in there keeps its own loader.
    loader = nullptr;
    OnLoadComplete();
}

void TemplateView::ForgetLoad()
{
    if (loader)
        loader->onComplete.Remove(this, &TemplateView::LoadDone);
    loader = nullptr;
}

void TemplateView::ReadTemplateSize(Vector2& size) const
{
    const RectTransform* rect = m_Template ? RectTransform::Of(m_Template->transform()) : nullptr;
    // With a template of 200 by 0, a passed size of (100, 50) becomes (200, 50).
    for (int axis : {0, 1})
        if (rect && rect->size()[axis] > 0)
            size[axis] = rect->size()[axis];
}

SceneObject* TemplateView::MakeCopy(Transform* parent)
{
    SceneObject* ready = PreCreateCachePool::TryGetGameObject(m_TemplateAsset);
    if (!ready)
        return Instantiate(m_Template, parent);
    EngineExtension::SetParentOEx(*ready->transform(), parent);
    // A copy from the pool may have a position from elsewhere.
    if (RectTransform* rect = RectTransform::Of(ready->transform()))
        rect->setAnchoredPosition(Vector2(0));
    return ready;
}

void TemplateView::EndTemplate()
{
    ForgetLoad();
    // A template that is not counted stays, together with its name.
    if (m_Template.isCounted())
    {
        m_Template = nullptr;
        m_TemplateAsset.clear();
    }
}

void TemplateView::OnDestroy()
{
    EndTemplate();
    XView::OnDestroy();
}

#include "client/gui/views/TemplateView.h"

#include "client/assets/AssetCache.h"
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
    if (loader)
        loader->onComplete.Add(this, &TemplateView::LoadDone);
}

void TemplateView::LoadDone(AssetInternalLoader* handle)
{
    if (handle->Error().empty())
    {
        // Taken before the old one is given back: both may be the same.
        Ref<SceneObject> loaded = handle->GetRawObject<SceneObject>();
        GiveBackTemplate();
        m_Template = loaded;
    }
    loader = nullptr;
    OnLoadComplete();
}

void TemplateView::ForgetLoad()
{
    if (loader)
        loader->onComplete.Remove(this, &TemplateView::LoadDone);
    loader = nullptr;
}

bool TemplateView::GiveBackTemplate()
{
    if (!m_Template || !AssetCache::ContainsRawObject(m_Template))
        return false;
    AssetUtility::DestroyAsset(m_Template);
    return true;
}

SceneObject* TemplateView::MakeCopy(Transform* parent)
{
    SceneObject* ready = PreCreateCachePool::TryGetGameObject(m_TemplateAsset);
    if (!ready)
        return Instantiate(m_Template, parent);
    EngineExtension::SetParentOEx(*ready->transform(), parent);
    if (RectTransform* rect = RectTransform::Of(ready->transform()))
        rect->setAnchoredPosition(Vector2(0));
    return ready;
}

void TemplateView::EndTemplate()
{
    ForgetLoad();
    if (GiveBackTemplate())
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

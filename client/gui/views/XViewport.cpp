/*
 * Switches between pages, keeping each loaded page in m_Views under its asset name. setActiveView
 * shows a known page at once or starts a load, whose completion goes through ViewLoaded to
 * ShowView. There the other pages are hidden and the new one appears directly or through FadeIn
 * and FadedIn. A newer request detaches from the running load first, so a late result cannot
 * replace the page asked for last.
 */
#include "client/gui/views/XViewport.h"

#include "client/assets/AssetCache.h"
#include "client/assets/AssetUtility.h"
#include "client/core/EngineExtension.h"
#include "client/core/QualityManager.h"
#include "client/gui/base/XDefine.h"
#include "engine/animation/AnimationController.h"
#include "engine/assets/Resources.h"
#include "engine/objects/Log.h"
#include "engine/objects/MadeAtRuntime.h"
#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"
#include "engine/ui/CanvasGroup.h"

using namespace XGUI;
using namespace AssetManagement;

REGISTER_ENUM(XViewport::ActiveType)
{
    c.Value("Active", XViewport::ActiveType::Active);
    c.Value("Layer", XViewport::ActiveType::Layer);
}

REGISTER_ENUM(XViewport::LoadType)
{
    c.Value("AssetManagement", XViewport::LoadType::AssetManagement);
    c.Value("Resources", XViewport::LoadType::Resources);
}

REGISTER(XViewport::ViewportInfo, Counted)
{
    c.Field<&XViewport::ViewportInfo::m_AssetName>("AssetName", Marks::ReadWrite);
    c.Field<&XViewport::ViewportInfo::m_GameObject>("GameObject", Marks::ReadWrite);
    c.Property<&XViewport::ViewportInfo::rectTransform>("RectTransform");
    c.Property<&XViewport::ViewportInfo::canvasGroup>("CanvasGroup");
}

REGISTER(XViewport, Component)
{
    c.Field<&XViewport::fadeTween>("m_FadeTween", "fadeTween");
    c.Field<&XViewport::waitComplete>("m_WaitComplete", "waitComplete");
    c.Field<&XViewport::TweenTime>("m_TweenTime", "TweenTime");
    c.Field<&XViewport::activeType>("m_ActiveType", "activeType");
    c.Field<&XViewport::m_LoadType>("m_LoadType", Marks::Content);
    c.Property<&XViewport::activeView, &XViewport::setActiveView>("activeView");
    c.Property<&XViewport::lastView>("lastView");
    c.Property<&XViewport::loading>("loading");
    c.Property<&XViewport::onChange>("onChange");
    c.Operation<&XViewport::GetViewInfo>("GetViewInfo");
    c.Operation<&XViewport::lastPrefabFade>("lastPrefabFade");
    c.Operation<&XViewport::ResetActiveName>("ResetActiveName");
    c.Operation<[] { return New<ViewportChangeEvent>(); }>("ViewportChangeEvent");
}

// Also serves as a mark: FadedIn compares the position with it to find pages that still have to be
// moved back.
static constexpr Vector3 c_away(-5000, -5000, 0);

RectTransform* XViewport::ViewportInfo::rectTransform() const
{
    if (!m_GameObject)
        return nullptr;
    RectTransform* rect = RectTransform::Of(m_GameObject->transform());
    return rect ? rect : m_GameObject->AddComponent<RectTransform>();
}

CanvasGroup* XViewport::ViewportInfo::canvasGroup()
{
    if (!m_CanvasGroup && m_GameObject)
        m_CanvasGroup = m_GameObject->AddComponent<CanvasGroup>();
    return m_CanvasGroup;
}

XViewport::ViewportInfo* XViewport::GetViewInfo(const std::string& name) const
{
    auto found = m_Views.find(name);
    return found == m_Views.end() ? nullptr : found->second.get();
}

void XViewport::setActiveView(const std::string& name)
{
    // The same name is accepted again after a failed load, or after ResetActiveName, since the
    // stored name is then empty.
    if (name == m_ActiveView && !m_hasFailed)
        return;
    if (name.empty())
        return Log::Error("XViewport:activeView  value IsNullOrEmpty ");
    // Only a page that has an object becomes the last view. If A is shown, B fails to load and C
    // is set next, the last view is still A.
    if (const ViewportInfo* before = GetViewInfo(m_ActiveView); before && before->m_GameObject)
        m_LastView = m_ActiveView;
    // The entry exists before the page is loaded, so GetViewInfo can return an info without an
    // object.
    Ref<ViewportInfo>& view = m_Views[name];
    if (!view)
    {
        view = New<ViewportInfo>();
        view->m_AssetName = name;
    }
    m_ActiveView = name;
    // Also resets m_hasFailed, so each attempt starts without the result of the one before.
    StopLoad();
    if (view->m_GameObject)
        ShowView(*view);
    else
        LoadView();
}

void XViewport::LoadView()
{
    // The previous page disappears when loading starts, not when the new page is ready.
    HideOthers();
    if (m_LoadType == LoadType::Resources)
    {
        m_request = Resources::LoadAsync(m_ActiveView, ClassOf<SceneObject>());
        m_hasFailed = !m_request;
        if (m_request)
            m_request->onDone.Add(this, &XViewport::ResourceLoaded);
        return;
    }
    // A cached object is shown within this call, without a loader or loading animation.
    if (auto* page = AssetCache::InstantiateObject<SceneObject>(m_ActiveView, transform()))
        return ViewLoaded(page);
    m_loader = AssetUtility::LoadAsset<SceneObject>(m_ActiveView);
    m_hasFailed = !m_loader;
    if (!m_loader)
        return;
    m_loader->onComplete.Add(this, &XViewport::AssetLoaded);
    if (showLoading)
        showLoading(*sceneObject(), *m_loader);
}

void XViewport::StopLoad()
{
    if (m_loader)
        m_loader->onComplete.Remove(this, &XViewport::AssetLoaded);
    if (m_request)
        m_request->onDone.Remove(this, &XViewport::ResourceLoaded);
    m_loader = nullptr;
    m_request = nullptr;
    m_hasFailed = false;
}

void XViewport::AssetLoaded(AssetInternalLoader* handle)
{
    // Must come before the result is stored, because it resets m_hasFailed. It also makes
    // loading() false before listeners of onChange run.
    StopLoad();
    m_hasFailed = !handle->Error().empty();
    // ResetActiveName may have cleared the name during the load. No info is stored under an empty
    // name, so the page is then not created.
    if (GetViewInfo(m_ActiveView) && !m_hasFailed)
        ViewLoaded(handle->Instantiate<SceneObject>(transform()));
}

void XViewport::ResourceLoaded(AssetRequest* request)
{
    StopLoad();
    m_hasFailed = !request->asset();
    if (GetViewInfo(m_ActiveView) && !m_hasFailed)
        ViewLoaded(Instantiate(static_cast<SceneObject*>(request->asset()), transform()));
}

void XViewport::ViewLoaded(SceneObject* page)
{
    // Not null here: setActiveView has made the entry, and the load callbacks look it up before
    // calling this.
    ViewportInfo* view = GetViewInfo(m_ActiveView);
    view->m_GameObject = page;
    if (!page)
        return;
    view->m_GameObject->AddComponent<MadeAtRuntime>();
    ShowView(*view);
}

void XViewport::SetShown(ViewportInfo& view, bool shown) const
{
    SceneObject* page = view.m_GameObject;
    if (!page)
        return;
    // The object stays active in this mode and is only moved, so its components are not disabled.
    if (activeType == ActiveType::Active)
        return page->transform()->setLocalPosition(shown ? c_zero : c_away);
    page->setLayer(shown ? XDefine::s_UILayer : XDefine::s_HideLayer);
    // The layer only has an effect on pages with their own canvas, and none in overlays.
    view.canvasGroup()->blocksRaycasts = shown;
    // Showing does not restore the alpha. ShowView sets it to 1, and FadeIn raises it from 0.
    if (!shown)
        view.canvasGroup()->alpha = 0;
}

void XViewport::Hide(ViewportInfo& view) const
{
    if (!view.m_GameObject)
        return;
    SetShown(view, false);
    // Needed for pages that are moved away, since SetShown changes the alpha only in Layer mode.
    view.canvasGroup()->alpha = 0;
    // A fade that is still running would make the hidden page opaque again.
    Tweens::Kill(view.canvasGroup());
}

void XViewport::lastPrefabFade()
{
    if (ViewportInfo* last = GetViewInfo(m_LastView))
        Hide(*last);
}

/// More than the last page, since scripts may have reset the name of the one before.
void XViewport::HideOthers() const
{
    for (const auto& [name, view] : m_Views)
        if (name != m_ActiveView)
            Hide(*view);
}

void XViewport::ShowView(ViewportInfo& view)
{
    HideOthers();
    if (fadeTween)
        return FadeIn(view);
    SetShown(view, true);
    Tweens::Kill(view.canvasGroup()); // it may still fade in
    view.canvasGroup()->alpha = 1;
    if (m_OnChange)
        m_OnChange->Invoke(m_ActiveView, view.m_GameObject);
}

void XViewport::FadeIn(ViewportInfo& view)
{
    // Kept separately because listeners of onChange run before the last use below, where the page
    // is tested again.
    Ref<SceneObject> page = view.m_GameObject;
    // On fast devices, animated pages become visible after the animation.
    if (page->GetComponent<AnimationController>() &&
        QualityManager::currentLevel() >= QualityManager::QualityLevel::Low)
        page->transform()->setLocalPosition(c_away);
    else
        SetShown(view, true);

    CanvasGroup& group = *view.canvasGroup();
    Tweens::Kill(&group);
    group.alpha = 0;
    Ref<Tween> fade = Tweens::Alpha(group, 1, TweenTime);
    fade->unscaled = true;
    // The page or the viewport may be gone when the fade ends, so both are held by reference and
    // tested before use.
    fade->onComplete.Add(
        [viewport = Ref<XViewport>(this), shown = Ref<ViewportInfo>(&view)]
        {
            if (viewport && shown->m_GameObject)
                viewport->FadedIn(*shown);
        });
    // Without waitComplete the event is raised while the page is still transparent; otherwise
    // FadedIn raises it.
    if (!waitComplete && m_OnChange)
        m_OnChange->Invoke(m_ActiveView, page);
    if (page)
        page->transform()->SetAsLastSibling();
}

void XViewport::FadedIn(ViewportInfo& view)
{
    SceneObject* page = view.m_GameObject;
    SetShown(view, true);
    // Matters in Layer mode, for animated pages that FadeIn moved away. In Active mode, SetShown
    // has already set the position.
    if (NearlyEqual(page->transform()->localPosition(), c_away))
        page->transform()->setLocalPosition(c_zero); // the layer does not reset the position
    const ViewportInfo* active = GetViewInfo(m_ActiveView);
    // No event for a page that is no longer the current one. After ResetActiveName there is no
    // current info, and the event is raised with an empty name.
    if (waitComplete && m_OnChange && (!active || active == &view))
        m_OnChange->Invoke(m_ActiveView, page);
}

void XViewport::OnDestroy()
{
    StopLoad();
    // Objects are destroyed in the way that fits their load type: those from Resources directly,
    // the others through AssetUtility.
    for (const auto& [name, view] : std::exchange(m_Views, {}))
        if (view->m_GameObject && m_LoadType == LoadType::Resources)
            Destroy(view->m_GameObject);
        else if (view->m_GameObject)
            AssetUtility::DestroyAsset(view->m_GameObject);
    m_OnChange->RemoveAllListeners();
    m_OnChange = nullptr;
}

/*
 * Builds a column of tabs from a template and moves one shared list below the tab that is open.
 * ForceRefresh only sets a flag; Update then makes the tabs the first time and has scripts fill
 * them again later. OpenExpanded puts the tabs back, slides those below the chosen one down, and
 * Opened brings in the list when a slide ends. Requests that come too early wait in m_toOpen, and
 * Update tries them again in each frame.
 */
#include "client/gui/lists/XTabListView.h"

#include "client/core/XLogger.h"
#include "client/gui/base/HideTemplate.h"
#include "client/gui/base/LimitItems.h"
#include "client/gui/base/MakeItem.h"
#include "client/gui/lists/XListView.h"
#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"

using namespace XGUI;

REGISTER(XTabListView::XTabItemRenderer, ItemRenderer)
{
    c.Operation<&XTabListView::XTabItemRenderer::MoveAnim>("MoveAnim");
}

REGISTER(XTabListView, XView)
{
    c.Field<&XTabListView::totalCount>("totalCount");
    c.Field<&XTabListView::viewChildCount>("viewChildCount");
    c.Field<&XTabListView::m_templateItem>("m_templateItem", Marks::Content);
    c.Field<&XTabListView::m_listViewRect>("m_listViewRect", Marks::Content);
    c.Field<&XTabListView::m_childList>("m_childList", Marks::Content);
    c.Field<&XTabListView::m_originPosList>("originPosList", Marks::Read);
    c.Field<&XTabListView::m_originPosList>("animPosList", Marks::Read);
    c.Field<&XTabListView::m_listViewPosList>("listViewPosList", Marks::Read);
    c.Property<&XTabListView::onCreateRenderer>("onCreateRenderer");
    c.Property<&XTabListView::onUpdateRendererLua>("onUpdateRendererLua");
    c.Property<&XTabListView::onRefresh>("onRefresh");
    c.Operation<&XTabListView::ForceRefresh>("ForceRefresh");
    c.Operation<&XTabListView::OpenExpanded>("OpenExpanded");
    c.Operation<&XTabListView::CloseExpanded>("CloseExpanded");
}

void XTabListView::XTabItemRenderer::MoveAnim(Vector2 target, Action<> onComplete)
{
    // The old slide would otherwise keep moving the tab and could still run its callback.
    if (m_slide)
        m_slide->Kill();
    if (!transform())
        return;
    m_slide = Tweens::AnchoredPosition(*transform(), target, 0.2f);
    m_slide->unscaled = true;
    m_slide->onComplete = std::move(onComplete);
}

void XTabListView::XTabItemRenderer::Place(Vector2 position)
{
    if (m_slide)
        m_slide->Kill();
    if (transform())
        transform()->setAnchoredPosition(position);
}

void XTabListView::Start()
{
    if (m_childList)
        listVSpaceing = m_childList->verticalSpacing();
    // Kept before OpenExpanded first shrinks the list, since longer contents need this size again.
    if (m_childList && m_listViewRect)
        m_orginSizeData = m_listViewRect->sizeDelta();
    HideTemplate(m_templateItem);
}

void XTabListView::Update()
{
    // The flag is cleared before the listeners run, so a refresh that they request takes place in
    // the next frame.
    if (std::exchange(m_Recalculate, false))
        m_itemList.empty() ? MakeTabs() : FillTabs();
    // Emptied before the call, because OpenExpanded may store the request again while the list is
    // not ready.
    if (const auto opened = std::exchange(m_toOpen, {}))
        OpenExpanded(opened->first, opened->second);
}

void XTabListView::FillTabs()
{
    // totalCount may have changed since the tabs were made: 8 with 5 tabs updates 5, and 3 updates
    // the first 3.
    for (int i = 0; i < std::min(totalCount, static_cast<int>(m_itemList.size())); ++i)
        if (m_OnUpdateRendererLua)
            m_OnUpdateRendererLua->Invoke(m_itemList[i]->instanceID());
}

void XTabListView::MakeTabs()
{
    const RectTransform* rect = m_templateItem ? RectTransform::Of(m_templateItem->transform()) : nullptr;
    if (!rect)
        return;
    const float height = rect->sizeDelta().y;
    LimitItems(totalCount, *this);
    m_originPosList.clear();
    m_listViewPosList.clear();
    // Listeners may destroy the view.
    for (int i = 0; i < totalCount && m_templateItem && !destroyed(); ++i)
    {
        // With a height of 50, tab 2 lies at -100 and its list at -150, directly below it.
        m_originPosList.emplace_back(0, -height * static_cast<float>(i));
        m_listViewPosList.emplace_back(0, -height * static_cast<float>(i + 1));
        SceneObject* object = MakeItem(m_templateItem, transform());
        object->SetActive(true);
        auto tab = New<XTabItemRenderer>();
        tab->SetData(i, *object);
        tab->Place(m_originPosList.back());
        // Added before the events, so the tab is already in the list when listeners run.
        m_itemList.push_back(tab);
        if (m_OnCreateRenderer)
            m_OnCreateRenderer->Invoke(tab);
        if (m_OnUpdateRendererLua)
            m_OnUpdateRendererLua->Invoke(tab->instanceID());
    }
}

void XTabListView::OpenExpanded(int index, float showCount)
{
    const int count = static_cast<int>(m_itemList.size());
    // The tabs do not exist yet, or the height of the list's rows is unknown.
    if ((count == 0 && m_Recalculate) || (m_childList && m_childList->awaitsTemplate()))
        return void(m_toOpen = {index, showCount});
    if (index < 0 || index >= count)
        return XLogger::ERROR_Format("XTabListView has no tab {0} to open", index);
    if (!m_childList || !m_listViewRect)
        return XLogger::ERROR("XTabListView has no list to open");
    // Allows one call of Opened to take effect for this request.
    m_HasRefresh = false;
    const auto most = static_cast<float>(viewChildCount);
    // Three rows of 40 with a spacing of 5 need 125. From viewChildCount rows on, the list has its
    // initial size instead.
    const float rows = m_childList->itemSize().y * showCount + listVSpaceing;
    m_listViewRect->setSizeDelta(showCount < most ? Vector2(m_listViewRect->sizeDelta().x, rows)
                                                  : m_orginSizeData);
    HideList();
    // Closes another open tab at once and stops its slides, whose callbacks would bring in the
    // list for the wrong tab.
    for (int i = 0; i < count; ++i)
        m_itemList[i]->Place(m_originPosList[i]);
    // No tab lies below the last one, so no slide would end and call Opened.
    if (index == count - 1)
        return Opened(index);

    // Stays 0 without rows, so that the spacing alone makes no gap.
    float room = 0;
    if (std::min(most, showCount) > 0)
        room = showCount >= most ? m_listViewRect->size().y : rows;
    // With a room of 125, a tab at -150 slides to -275. Each slide has the callback, and Opened
    // ignores the later ones.
    for (int i = index + 1; i < count; ++i)
        m_itemList[i]->MoveAnim(m_originPosList[i] - Vector2(0, room),
                                [view = Ref<XTabListView>(this), index]
                                {
                                    if (view)
                                        view->Opened(index);
                                });
}

void XTabListView::CloseExpanded()
{
    // A waiting request would otherwise open its tab after this call.
    m_toOpen.reset();
    HideList();
    // These slides replace those of an opening tab, so Opened is not called for it any more.
    for (std::size_t i = 0; i < m_itemList.size(); ++i)
        m_itemList[i]->MoveAnim(m_originPosList[i], {});
}

void XTabListView::HideList()
{
    // Moved far away instead of being deactivated.
    if (m_listViewRect)
        m_listViewRect->setAnchoredPosition({5000, -5000});
}

void XTabListView::Opened(int index)
{
    // The first slide that ends opens the list.
    if (std::exchange(m_HasRefresh, true))
        return;
    // The index was checked in OpenExpanded, and MakeTabs adds a position for each tab.
    if (m_listViewRect)
        m_listViewRect->setAnchoredPosition(m_listViewPosList[index]);
    if (m_OnRefresh)
        m_OnRefresh->Invoke();
}

void XTabListView::OnDestroy()
{
    XView::OnDestroy();
    // The member is emptied first, so code that runs during the loop finds no tabs that are being
    // destroyed.
    for (const Ref<XTabItemRenderer>& tab : std::exchange(m_itemList, {}))
        tab->Destroy();
}

/*
 * Shows a column of rows of unequal height with a small set of reused objects. Init prepares one
 * object for measuring; ForceRefresh has scripts fill it with each row in turn and records sizes
 * and positions. Scrolling or a request then sets a flag, on which ShowRows gives objects to rows
 * that enter the view and returns those of rows that leave it to a pool. Listeners are called
 * during measuring and showing and may start another refresh, so rows are looked up by number
 * again after such calls.
 */
#include "client/gui/lists/XFlexView.h"

#include "client/gui/base/EndTyping.h"
#include "client/gui/base/HideTemplate.h"
#include "client/gui/base/LimitItems.h"
#include "client/gui/base/MakeItem.h"
#include "client/gui/base/TakeLiving.h"
#include "client/gui/touch/XScrollRect.h"
#include "engine/objects/Register.h"
#include "engine/ui/ContentSizeFitter.h"
#include "engine/ui/Layout.h"

using namespace XGUI;

REGISTER(FlexItemRenderer, ItemRenderer)
{
    c.Field<&FlexItemRenderer::offset>("offset", Marks::ReadWrite);
    c.Property<&FlexItemRenderer::contentSizeFitter>("contentSizeFitter");
    c.Operation<&FlexItemRenderer::SetPos>("SetPos");
}

REGISTER(ItemRect)
{
    c.Field<&ItemRect::size>("size");
    c.Field<&ItemRect::pos>("pos");
    c.Field<&ItemRect::visible>("visible");
    c.Field<&ItemRect::index>("index");
    c.Field<&ItemRect::render>("render");
}

REGISTER(XFlexView, XView)
{
    c.Field<&XFlexView::m_Template>("m_Template");
    c.Field<&XFlexView::totalCount>("totalCount");
    c.Field<&XFlexView::rowSpace>("rowSpace");
    c.Field<&XFlexView::scrollRect>("scrollRect");
    c.Field<&XFlexView::ItemRects>("ItemRects", Marks::Read);
    c.Operation<&XFlexView::Init>("Init");
    c.Operation<&XFlexView::ForceRefresh>("ForceRefresh");
    c.Operation<&XFlexView::CalcRect>("CalcRect");
    c.Operation<&XFlexView::ScrollToIndex>("ScrollToIndex");
    c.Operation<&XFlexView::Update>("Update");
    c.Property<&XFlexView::onCreateRenderer>("onCreateRenderer");
    c.Property<&XFlexView::onRefreshRendererLua>("onRefreshRendererLua");
    c.Property<&XFlexView::onUpdateRendererLua>("onUpdateRendererLua");
    c.Property<&XFlexView::onRecycleRendererLua>("onRecycleRendererLua");
    c.Property<&XFlexView::onCompleteLua>("onCompleteLua");
}

void FlexItemRenderer::SetPos(Vector2 place, int index)
{
    // Compared before the index is overwritten: an object that moves to another row must not carry
    // on the text input of the old one.
    if (index != m_Index)
        EndTyping(gameObject());
    m_Index = index;
    offset = place;
    if (gameObject())
        gameObject()->transform()->setLocalPosition({place, 0});
}

ContentSizeFitter* FlexItemRenderer::contentSizeFitter() const
{
    return gameObject() ? gameObject()->GetComponent<ContentSizeFitter>() : nullptr;
}

void XFlexView::OnCreate()
{
    FollowScrollRect();
    if (scrollRect && scrollRect->content)
        curScrollPos = scrollRect->content->anchoredPosition();
    // Makes the first Update show rows that are already measured.
    m_Recalculate = true;
}

void XFlexView::FollowScrollRect()
{
    if (!scrollRect)
        scrollRect = GetComponent<XScrollRect>();
    if (!scrollRect || !scrollRect->onValueChanged)
        return;
    // OnCreate and Init both come here; removing first leaves a single registration.
    scrollRect->onValueChanged->RemoveListener(this, &XFlexView::Scrolled);
    scrollRect->onValueChanged->AddListener(this, &XFlexView::Scrolled);
}

void XFlexView::Scrolled(Vector2)
{
    if (totalCount <= 0)
        return;
    m_Recalculate = true;
    // An inactive view, or one whose content hasn't moved since the last pass, leaves the flag for
    // Update. ShowRows clears the flag, so Update doesn't repeat the work in the same frame.
    if (isActiveAndEnabled() && scrollRect->content &&
        scrollRect->content->anchoredPosition() != curScrollPos)
        ShowRows(); // the rows come with this frame
}

void XFlexView::Init()
{
    FollowScrollRect(); // scripts may have added it later
    HideTemplate(m_Template);
    if (!m_Template || contentRenderer)
        return;
    Ref<SceneObject> measured = m_Template;
    // A template asset is copied for measuring; an ordinary object of the scene is measured
    // itself.
    if (measured->isTemplate())
    {
        measured = MakeItem(m_Template, transform());
        measured->SetActive(false);
    }
    contentRenderer = New<FlexItemRenderer>();
    // Index -1 belongs to no row. The create event is raised for this object too, so scripts can
    // prepare it like the others.
    contentRenderer->SetData(-1, *measured);
    if (m_OnCreateRenderer)
        m_OnCreateRenderer->Invoke(contentRenderer);
}

void XFlexView::ForceRefresh()
{
    if (!contentRenderer || !contentRenderer->transform() || !scrollRect || !scrollRect->content)
        return;
    LimitItems(totalCount, *this);
    const int pass = ++m_pass;
    ItemRects.clear();
    // This takes back the objects of visible rows as well, without a recycle event, since the rows
    // that held them were just dropped.
    childPool = childAllPool;
    for (std::size_t i = 0; i < childPool.size(); ++i)
        if (Ref<SceneObject> object = childPool[i]->gameObject())
        {
            // Objects that the new rows may need stay active and wait far outside the view; the
            // surplus is switched off.
            if (i >= static_cast<std::size_t>(totalCount))
                object->SetActive(false);
            object->transform()->setLocalPosition({-9999, -9999, 0});
        }

    Ref<RectTransform> measured = contentRenderer->transform();
    measured->sceneObject()->SetActive(true);
    const float width = scrollRect->content->sizeDelta().x;
    // Collected apart from ItemRects, which stays empty while listeners run. A refresh that is cut
    // short therefore leaves no half-measured rows behind.
    std::vector<ItemRect> rows;
    float top = 0;
    for (int row = 0; row < totalCount; ++row)
    {
        if (m_OnRefreshRendererLua)
            m_OnRefreshRendererLua->Invoke(contentRenderer->instanceID(), row);
        if (pass != m_pass || !measured || !scrollRect || !scrollRect->content)
            return; // the listener closed the view
        // It may fit its text.
        Layout::Rebuild(*measured);
        // Rows extend downwards. Heights 100 and 60 with a space of 10 give y = 0 and -110, and a
        // content height of 180.
        rows.push_back({.size = measured->sizeDelta(), .pos = {width, -top}});
        top += rows.back().size.y + rowSpace;
    }
    ItemRects = std::move(rows);
    scrollRect->content->setSizeDelta({width, top});
    measured->sceneObject()->SetActive(false);
    m_Recalculate = true;
}

void XFlexView::Update()
{
    ShowRows();
}

void XFlexView::ShowRows()
{
    // The flag is tested last, so a request stays pending until the template and the scroll
    // rectangle are there.
    if (!m_Template || !scrollRect || !scrollRect->content || !std::exchange(m_Recalculate, false))
        return;
    Vector2 place = scrollRect->content->anchoredPosition();
    const bool down = place.y >= std::exchange(curScrollPos, place).y;
    // Rows that leave the view come first, so that their objects can be reused.
    const std::size_t count = std::min(ItemRects.size(), static_cast<std::size_t>(std::max(totalCount, 0)));
    for (std::size_t i = 0; i < count; ++i)
        ShowRow(down ? i : count - 1 - i);
}

void XFlexView::ShowRow(std::size_t row)
{
    if (row >= ItemRects.size() || !m_Template || !scrollRect || !scrollRect->content)
        return; // a listener has started another refresh or removed objects
    ItemRect& rect = ItemRects[row];
    const float top = curScrollPos.y + rect.pos.y;
    // `top` is the row's upper edge measured from the top of the view, positive above it. Scrolled
    // by 150 in a view 600 high, a row at -110 with height 60 gives 40 and is in view; one at 0
    // with height 100 gives 150 and is not.
    const bool inView = top <= rect.size.y && top >= -RectTransform::Of(transform())->size().y;
    if (!inView && !rect.visible)
        return;
    if (!std::exchange(rect.visible, inView))
    {
        Ref<FlexItemRenderer> taken = Take(row);
        // The create event in Take may have led to a refresh that replaced the rows, so `rect`
        // must not be used here.
        if (row < ItemRects.size())
            ItemRects[row].render = taken;
        if (m_OnUpdateRendererLua)
            m_OnUpdateRendererLua->Invoke(taken->instanceID());
        return;
    }
    Ref<FlexItemRenderer> shown = rect.render;
    if (!shown)
        return;
    if (inView)
    {
        // A row that stays in view is updated again at each pass, so listeners have to cope with
        // repeated calls for the same row.
        if (m_OnUpdateRendererLua)
            m_OnUpdateRendererLua->Invoke(shown->instanceID());
        return;
    }
    rect.render = nullptr;
    // Joins the end of the pool, behind objects that have been unused for longer.
    childPool.push_back(shown);
    if (shown->gameObject())
        shown->gameObject()->SetActive(false);
    if (m_OnRecycleRendererLua)
        m_OnRecycleRendererLua->Invoke(shown->instanceID());
}

Ref<FlexItemRenderer> XFlexView::Take(std::size_t row)
{
    // Copied, because a create listener may replace the rows before the position is used.
    const Vector2 place = ItemRects[row].pos;
    Ref<FlexItemRenderer> item = TakeLiving(childPool);
    if (!item)
    {
        item = New<FlexItemRenderer>();
        item->SetData(static_cast<int>(row), *MakeItem(m_Template, scrollRect->content));
        // The full list lets the next ForceRefresh reclaim the object even while a row shows it.
        childAllPool.push_back(item);
        if (m_OnCreateRenderer)
            m_OnCreateRenderer->Invoke(item);
    }
    if (item->gameObject())
        item->gameObject()->SetActive(true);
    item->SetPos(place, static_cast<int>(row));
    return item;
}

void XFlexView::ScrollToIndex(int index, float smoothTime, float offsetX, float offsetY)
{
    // Positions are negative, so the distance is their absolute value: a row at -110 with an
    // offset of 20 scrolls to 130. Before the rows are measured, the call does nothing.
    if (scrollRect && index >= 0 && index < static_cast<int>(ItemRects.size()))
        scrollRect->ScrollToPosition({offsetX, std::abs(ItemRects[index].pos.y) + offsetY}, smoothTime);
}

void XFlexView::ClearEvent()
{
    XView::ClearEvent();
    Drop(m_OnCreateRenderer);
    Drop(m_OnUpdateRendererLua);
    Drop(m_OnRefreshRendererLua);
    Drop(m_OnRecycleRendererLua);
    Drop(m_OnCompleteLua);
}

void XFlexView::OnDestroy()
{
    ClearEvent();
    ItemRects.clear();
    XView::OnDestroy();
}

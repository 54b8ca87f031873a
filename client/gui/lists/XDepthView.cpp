/*
 * Fills prepared places in a scroll view's content with copies of a template and lets scripts fill
 * the copies. A refresh finds the scroll view and the places if that has not been done, creates
 * the items that are absent, and then raises the update event for the items it holds. Listeners
 * run in the middle of this and may refresh or clear the view, so the loops check a pass number
 * and the current items as they go.
 */
#include "client/gui/lists/XDepthView.h"

#include "client/gui/base/HideTemplate.h"
#include "client/gui/base/LimitItems.h"
#include "client/gui/base/MakeItem.h"
#include "client/gui/touch/XScrollRect.h"
#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XDepthView, XView)
{
    c.Field<&XDepthView::xScrollRect>("m_ScrollRect", "xScrollRect");
    c.Field<&XDepthView::dataCount>("m_DataCount", "dataCount");
    c.Field<&XDepthView::m_Template>("m_Template", Marks::Content);
    c.Field<&XDepthView::m_Template_ParentName>("m_Template_ParentName", Marks::Content);
    c.Property<&XDepthView::content>("content");
    c.Property<&XDepthView::templateParentName>("templateParentName");
    c.Property<&XDepthView::templateParents>("templateParents");
    c.Property<&XDepthView::listItems>("listItems");
    c.Property<&XDepthView::onCreateRenderer>("onCreateRenderer");
    c.Property<&XDepthView::onUpdateRendererLua>("onUpdateRendererLua");
    c.Operation<&XDepthView::ForceRefresh>("ForceRefresh");
    c.Operation<&XDepthView::ScrollToIndex>("ScrollToIndex");
    c.Operation<&XDepthView::GetItemPositionByIndex>("GetItemPositionByIndex");
    c.Operation<&XDepthView::ClearAll>("ClearAll");
}

void XDepthView::OnCreate()
{
    FindParts();
}

void XDepthView::FindParts()
{
    // The search runs once, whether OnCreate or an early ForceRefresh comes first. A second run
    // would add the same places again.
    if (std::exchange(m_hasParts, true))
        return;
    if (!xScrollRect)
        xScrollRect = GetComponent<XScrollRect>();
    if (xScrollRect)
        m_Content = xScrollRect->content;
    if (m_Content && !m_Template_ParentName.empty())
        for (Transform* child : m_Content->children())
            if (RectTransform* place = RectTransform::Of(child);
                place && child->name().find(m_Template_ParentName) != std::string::npos)
                m_TemplateParents.emplace_back(place);
    HideTemplate(m_Template);
}

void XDepthView::ForceRefresh()
{
    FindParts(); // scripts may fill it before it is ever shown
    LimitItems(dataCount, *this);
    // A refresh started by a listener raises m_pass, so this outer one, still holding the older
    // number, stops creating and updating items.
    const int pass = ++m_pass;
    for (std::int32_t i = 0; i < dataCount && m_Template && pass == m_pass; ++i)
    {
        if (m_ListItems.contains(i))
            continue;
        // Items beyond the prepared places go directly under the content.
        const bool hasPlace = i < static_cast<std::int32_t>(m_TemplateParents.size());
        auto item = New<VirtualList::ListItemRenderer>();
        item->SetData(i, *MakeItem(m_Template, hasPlace ? m_TemplateParents[i] : m_Content));
        if (item->transform())
            item->transform()->setAnchoredPosition(Vector2(0));
        // Stored before the event, so a listener already finds the item in the list.
        m_ListItems[i] = item;
        if (m_OnCreateRenderer)
            m_OnCreateRenderer->Invoke(item);
    }
    const VirtualList::Items items = m_ListItems; // scripts may clear it
    for (const auto& [index, item] : items)
        if (m_OnUpdateRendererLua && m_ListItems.contains(index) && pass == m_pass)
            m_OnUpdateRendererLua->Invoke(item->instanceID());
}

void XDepthView::ScrollToIndex(std::int32_t index, float smoothTime)
{
    if (xScrollRect)
        xScrollRect->ScrollToPosition(GetItemPositionByIndex(index), smoothTime);
}

// An item sits at the origin of its place, so the parent's position counts. A place at y = -900 in
// a view 600 high gives -(-900 + 300) = 600. An unknown index gives zero, which ScrollToIndex
// passes on as its goal.
Vector2 XDepthView::GetItemPositionByIndex(std::int32_t index) const
{
    auto item = m_ListItems.find(index);
    const RectTransform* rect = item == m_ListItems.end() ? nullptr : item->second->transform();
    if (!rect || !rect->parent() || !xScrollRect)
        return Vector2(0);
    const Vector3 place = rect->parent()->localPosition();
    return {place.x, -(place.y + xScrollRect->rectTransform()->size().y / 2)};
}

void XDepthView::ClearAll()
{
    m_TemplateParents.clear();
    // The list is emptied before the first item is destroyed, so code that runs during destruction
    // doesn't find items that are going away.
    for (const auto& [index, item] : std::exchange(m_ListItems, {}))
        item->Destroy();
}

void XDepthView::OnDestroy()
{
    // Ends a refresh that is still running further up the call stack.
    ++m_pass;
    ClearAll();
    Drop(m_OnUpdateRendererLua);
    Drop(m_OnCreateRenderer);
    EndSilently();
}

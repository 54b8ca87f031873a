// Where a tree list's rows stand, which of them have an object, and how to get to one.

#include "client/gui/controls/XButton.h"
#include "client/gui/lists/XListTreeView.h"
#include "client/gui/touch/XScrollRect.h"
#include "client/gui/views/ItemRenderer.h"

using namespace XGUI;

Vector2 XListTreeView::viewSize() const
{
    const RectTransform* rect = RectTransform::Of(transform());
    return rect ? rect->size() : Vector2(0);
}

ListTreeObj* XListTreeView::GetTemplate(std::int32_t layer)
{
    const auto count = static_cast<std::int32_t>(templates.size());
    return count == 0 ? nullptr : &templates[std::clamp(layer, 1, count) - 1];
}

void XListTreeView::CountAbsoluteCoordinates()
{
    const int along = layout == Layout::Vertical, across = 1 - along;
    const Vector2 begin(m_left, m_top);
    total_size = begin;
    for (const Ref<TreeItem>& row : m_rows)
    {
        if (!row->isOpen)
            continue;
        const Vector2 size = row->size();
        row->fPosition = along ? Vector2(0, -total_size.y) : Vector2(total_size.x, 0);
        total_size[across] = std::max(total_size[across], size[across] + begin[across]);
        total_size[along] += size[along] + row->gap[along];
    }
    total_size += Vector2(m_right, m_botton);
}

void XListTreeView::PlaceRows()
{
    if (!m_content)
        return;
    for (const Ref<TreeItem>& row : m_rows)
        if (row->isOpen && row->visible)
        {
            if (m_needEffect && row->info()->layer == 1)
                row->ApplyTweenPos();
            else
                row->ApplyPos();
        }
    m_content->setSizeDelta(total_size);
}

void XListTreeView::Scrolled(Vector2 place)
{
    if (m_rows.empty())
        return;
    m_upwards = place.y > std::exchange(olddelateY, place.y);
    scrollDrag = m_scrollRect->PostionOffes >= 0.35f;
    validView = true;
}

bool XListTreeView::IsInView(const TreeItem& row, Vector2 scrolled, Vector2 view)
{
    const Vector2 place = scrolled + row.fPosition, size = row.size();
    return row.forceShow ||
           (place.x >= -size.x && place.x <= view.x && place.y >= -view.y && place.y <= size.y);
}

void XListTreeView::OnVisualization()
{
    if (!m_content)
        return;
    const Vector2 scrolled = m_content->anchoredPosition(), view = viewSize();
    // Listeners change no rows here, only requests; but one may end the view.
    for (std::size_t i = 0, count = m_rows.size(); i < count && m_content; ++i)
    {
        TreeItem& row = *m_rows[m_upwards ? i : count - 1 - i];
        if (row.isOpen && IsInView(row, scrolled, view))
        {
            if (!row.visible || row.needRefresh)
                ShowRow(row);
        }
        else if (row.visible)
        {
            const std::int32_t id = row.gameObject ? row.gameObject->id() : 0;
            PushObject(row);
            onCircleItem.Raise(id);
        }
    }
}

void XListTreeView::ShowRow(TreeItem& row)
{
    const std::string& key = row.info()->key;
    if (row.visible)
    {
        row.needRefresh = false;
        row.setIsSelected(row.beSelected);
    }
    else
    {
        SceneObject* object = TakeObject(row.info()->layer);
        if (!object)
            return;
        object->setName("Item-" + key);
        row.Show(*object, m_content, viewSize().y, scrollDrag, m_needEffect);
        row.onClick = {this, &XListTreeView::OnClick};
    }
    onShowItem.Raise(key);
    if (row.beSelected)
    {
        TellSelected(row);
        if (m_scrollToSelect)
            OnScrollToItem(key);
    }
    validDraw = true;
}

SceneObject* XListTreeView::TakeObject(std::int32_t layer)
{
    auto& idle = loops[layer];
    while (!idle.empty())
    {
        Ref<SceneObject> oldest = idle.front();
        idle.pop_front();
        if (oldest)
            return oldest;
    }
    const ListTreeObj* copied = GetTemplate(layer);
    if (!copied || !copied->m_template)
        return nullptr;
    SceneObject* made = Instantiate(copied->m_template, m_content);
    if (RectTransform* rect = RectTransform::Of(made->transform()))
        AnchorUpperLeft(*rect);
    return made;
}

void XListTreeView::PushObject(TreeItem& row)
{
    Ref<SceneObject> object = row.gameObject;
    row.Hide();
    if (!object)
        return;
    object->SetActive(false);
    loops[row.info()->layer].push_back(object);
}

void XListTreeView::OutSideOperation()
{
    const std::string target = std::exchange(m_vaild_scrollToItm, {});
    const bool toTop = std::exchange(vaild_scrollTop, false);
    const bool toBottom = std::exchange(vaild_scrollBotton, false);
    if (!target.empty())
    {
        if (const TreeItem* row = GetTreeItem(target); row && (m_forceScroll || !row->visible))
            ScrollToRow(*row);
    }
    else if (toTop && m_scrollRect)
        m_scrollRect->ScrollToTop(smoothTime);
    else if (toBottom && m_scrollRect)
        m_scrollRect->ScrollToBottom(smoothTime);
    else if ((toTop || toBottom) && m_content)
        m_content->setAnchoredPosition(toTop ? Vector2(0) : total_size - viewSize());

    // The second step of a selection waits a frame for the first one's rows.
    if (!valid_seleIndex_step2.empty())
        ForceSelect(std::exchange(valid_seleIndex_step2, {}));
    if (!valid_seleIndex_step1.empty())
        ForceSelectAbove(std::exchange(valid_seleIndex_step1, {}));
}

void XListTreeView::ScrollToRow(const TreeItem& row)
{
    Vector2 place = row.fPosition;
    if (m_AutoScrollCenter)
        place.y += viewSize().y / 2;
    if (layout == Layout::Horizontal)
        place.x = -place.x;
    place.y = -place.y;
    if (m_scrollRect)
        m_scrollRect->ScrollToPosition(place, 0.1f);
    else if (m_content)
        m_content->setAnchoredPosition(place);
}

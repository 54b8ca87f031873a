// Layout of a tree list: positions of rows, visible rows, and scrolling to a row.

#include "client/gui/base/MakeItem.h"
#include "client/gui/base/TakeLiving.h"
#include "client/gui/controls/XButton.h"
#include "client/gui/lists/XListTreeView.h"
#include "client/gui/touch/XScrollRect.h"
#include "client/gui/views/ItemRenderer.h"
#include "engine/ui/Layout.h"

using namespace XGUI;

Vector2 XListTreeView::viewSize() const
{
    const RectTransform* rect = RectTransform::Of(transform());
    return rect ? rect->size() : Vector2(0);
}

// Layers count from 1, and those out of range use the nearest template. With 2 templates, layer 0
// gets the first and layer 5 the second.
ListTreeObj* XListTreeView::GetTemplate(std::int32_t layer)
{
    const auto count = static_cast<std::int32_t>(templates.size());
    return count == 0 ? nullptr : templates[std::clamp(layer, 1, count) - 1].get();
}

// Uses `total_size` as a cursor: along the list it is the place of the next row, across it the
// largest extent so far. With a top margin of 10, a gap of 5 and heights of 40 and 30, the rows
// get y -10 and -55, and the cursor ends at 90 before the bottom margin is added. Closed rows take
// no space. `m_open` ends up sorted by position, which the search in `ShowRows` needs.
void XListTreeView::CountAbsoluteCoordinates()
{
    const int along = layout == Layout::Vertical, across = 1 - along;
    const Vector2 begin(m_left, m_top);
    total_size = begin;
    m_open.clear();
    for (const Ref<TreeItem>& row : m_rows)
    {
        if (!row->isOpen)
            continue;
        m_open.push_back(row);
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
    for (const Ref<TreeItem>& row : m_shown)
        if (m_needEffect && row->info() && row->info()->layer == 1)
            row->ApplyTweenPos();
        else
            row->ApplyPos();
    // Covers all open rows, not just those with an object, so the whole list can be scrolled.
    m_content->setSizeDelta(total_size);
}

void XListTreeView::Scrolled(Vector2 place)
{
    if (m_rows.empty())
        return;
    // Compares with the last position and stores the new one. `ShowRows` takes the direction from
    // it to choose the order in which rows are filled.
    m_upwards = place.y > std::exchange(olddelateY, place.y);
    scrollDrag = m_scrollRect->PostionOffes >= 0.35f;
    // While the component is inactive, the change is only noted here.
    validView = !isActiveAndEnabled();
    if (!validView)
        OnVisualization(); // the rows come with this frame
}

bool XListTreeView::IsInView(const TreeItem& row) const
{
    // Place of the row relative to the upper left corner of the view; touching an edge counts as
    // inside. With the content at y 100, a row of height 30 at -70 gives 30 and is still in view,
    // while one at -60 gives 40 and is not.
    const Vector2 place = m_content->anchoredPosition() + row.fPosition, size = row.size(), view = viewSize();
    return row.forceShow ||
           (place.x >= -size.x && place.x <= view.x && place.y >= -view.y && place.y <= size.y);
}

void XListTreeView::OnVisualization()
{
    // Rows that leave the view come first, so that their objects can be reused. Listeners may destroy the view.
    if (m_content)
        HideRows();
    if (m_content)
        ShowRows();
}

void XListTreeView::HideRows()
{
    // Listeners are called after the loop, since they may change `m_shown`. The references keep
    // the rows alive until then.
    std::vector<Ref<TreeItem>> leaving;
    std::erase_if(m_shown,
                  [&](const Ref<TreeItem>& row)
                  {
                      // A refresh replaces objects that scripts have destroyed.
                      const bool isMissing = validDraw && !row->gameObject;
                      if (row->visible && row->isOpen && !isMissing && IsInView(*row))
                          return false;
                      if (row->visible) // otherwise removed by new data
                          leaving.push_back(row);
                      return true;
                  });
    for (const Ref<TreeItem>& row : leaving)
    {
        onCircleItem.Raise(row->gameObject ? row->gameObject->id()
                                           : 0); // scripts can still find the row by its object
        PushObject(*row);
    }
}

void XListTreeView::ShowRows()
{
    // Scrolling only checks rows near the view. Rows that scripts keep visible are updated after the next layout.
    auto first = m_open.begin(), end = m_open.end();
    const bool isScrolling = !validDraw;
    if (isScrolling)
    {
        const int along = layout == Layout::Vertical;
        // Visible range as distances from the start of the list. The content moves left or up when
        // scrolling forward, so only x changes its sign: at x -200 and a width of 300 the range is
        // 200 to 500.
        const float from = (m_content->anchoredPosition() * Vector2(-1, 1))[along],
                    to = from + viewSize()[along];
        auto begin = [along](const Ref<TreeItem>& row) { return std::abs(row->fPosition[along]); };
        // Binary search for the first row that ends inside the range. With rows of 40 and gaps of
        // 5, starting at 0, a range of 100 to 300 begins with the row at 90 and ends with the one
        // at 270.
        first = std::partition_point(
            first, end, [&](const Ref<TreeItem>& row) { return begin(row) + row->size()[along] < from; });
        end = std::partition_point(first, end, [&](const Ref<TreeItem>& row) { return begin(row) <= to; });
    }
    // A copy, because listeners called by `ShowRow` may rebuild `m_open` and invalidate its
    // iterators.
    std::vector<Ref<TreeItem>> coming;
    std::copy_if(first, end, std::back_inserter(coming),
                 [this](const Ref<TreeItem>& row)
                 { return (!row->visible || row->needRefresh) && IsInView(*row); });
    if (!m_upwards)
        std::ranges::reverse(coming);
    // Checked for each row again, as the listener of an earlier one may have closed it or
    // destroyed the view.
    for (const Ref<TreeItem>& row : coming)
        if (m_content && row->isOpen)
            ShowRow(*row, isScrolling);
}

void XListTreeView::ShowRow(TreeItem& row, bool isScrolling)
{
    // Copied, so that it stays usable when a listener changes the data.
    const std::string key = row.info()->key;
    const Vector2 counted = row.size();
    if (row.visible)
    {
        row.needRefresh = false;
        row.setIsSelected(row.beSelected);
    }
    else
    {
        // Without a template the row stays hidden and is tried again the next time it is in view.
        SceneObject* object = TakeObject(row.info()->layer);
        if (!object)
            return;
        object->setName("Item-" + key);
        row.Show(*object, m_content, viewSize().y, scrollDrag, m_needEffect);
        row.onClick = {this, &XListTreeView::OnClick};
        m_shown.emplace_back(&row);
    }
    onShowItem.Raise(key);
    if (row.transfrom)
        ::Layout::Rebuild(*row.transfrom); // it may fit its text
    // Positions were counted with the old size. If a row grows from 40 to 60, those below it are
    // off by 20, so a full pass is requested.
    validDraw |= !NearlyEqual(row.size(), counted);
    if (row.beSelected)
    {
        TellSelected(row);
        // Scrolling past a selected row does not scroll back to it.
        if (m_scrollToSelect && !isScrolling)
            m_shownSelected = key;
    }
    m_hasNew = true;
}

SceneObject* XListTreeView::TakeObject(std::int32_t layer)
{
    // The template is chosen by the clamped layer but the unused objects by the layer itself, so
    // layers that share a template do not share objects. `PushObject` uses the same key.
    const ListTreeObj* copied = GetTemplate(layer);
    if (!copied || !copied->m_template)
        return nullptr;
    if (Ref<SceneObject> oldest = TakeLiving(loops[layer], [](const SceneObject&) { return true; }))
    {
        // Without the size that scripts set for the last row.
        const RectTransform* original = RectTransform::Of(copied->m_template->transform());
        if (RectTransform* rect = RectTransform::Of(oldest->transform()); rect && original)
            rect->setSizeDelta(original->sizeDelta());
        return oldest;
    }
    SceneObject* made = MakeItem(copied->m_template, m_content);
    // Row positions are counted from the upper left corner.
    if (RectTransform* rect = RectTransform::Of(made->transform()))
        AnchorUpperLeft(*rect);
    return made;
}

void XListTreeView::PushObject(TreeItem& row)
{
    // Held here, so that the object can still be stored after `Hide`. It is null when scripts have
    // destroyed it, and then there is nothing to reuse.
    Ref<SceneObject> object = row.gameObject;
    row.defaultSize = row.size(); // keeps the positions of the rows below
    row.Hide();
    if (!object)
        return;
    object->SetActive(false);
    loops[row.info()->layer].push_back(object);
}

// Carries out the requests for scrolling and selection. Each one is cleared as it is read, so it
// takes effect once, and one made by a listener meanwhile is kept for the next call. A requested
// row goes before the top, and the top before the bottom.
void XListTreeView::OutSideOperation()
{
    const std::string shown = std::exchange(m_shownSelected, {});
    std::string target = std::exchange(m_vaild_scrollToItm, {});
    const bool toTop = std::exchange(vaild_scrollTop, false);
    const bool toBottom = std::exchange(vaild_scrollBotton, false);
    // This was not requested explicitly, so all other requests have priority.
    if (const TreeItem* row = GetTreeItem(shown);
        target.empty() && !toTop && !toBottom && row && row->visible)
        target = shown;
    if (!target.empty())
    {
        const TreeItem* row = GetTreeItem(target);
        const bool selects = !valid_seleIndex_step1.empty() || !valid_seleIndex_step2.empty();
        if (row && !row->isOpen && selects)
            m_vaild_scrollToItm = target; // its position is known after the selection
        else if (row && (m_forceScroll || !row->visible))
            ScrollToRow(*row);
    }
    else if (toTop && m_scrollRect)
        m_scrollRect->ScrollToTop(smoothTime);
    else if (toBottom && m_scrollRect)
        m_scrollRect->ScrollToBottom(smoothTime);
    else if ((toTop || toBottom) && m_content)
        m_content->setAnchoredPosition(toTop ? Vector2(0) : total_size - viewSize());

    // The second step of a selection needs the rows of the first one, which appear in the next frame.
    if (!valid_seleIndex_step2.empty())
        ForceSelect(std::exchange(valid_seleIndex_step2, {}));
    // Comes after the second step, so that one stored while this runs waits for the next call.
    if (!valid_seleIndex_step1.empty())
        ForceSelectAbove(std::exchange(valid_seleIndex_step1, {}));
}

void XListTreeView::ScrollToRow(const TreeItem& row)
{
    // Turns the place of the row into a position of the content, which moves the opposite way. In
    // a vertical list, a row at -500 gives 500, or 350 when centred in a view of height 300, which
    // puts its upper edge in the middle.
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

/*
 * Makes the tree list available to scripts, builds its view and carries out its work frame by
 * frame. Most calls from scripts only store a flag, key or time, and Update acts on them later, so
 * several calls in one frame cost one pass. Update reads new text first, then cancels selections,
 * refreshes rows, lays them out, shows those in view and places them. Start has to run before rows
 * can be shown, as it supplies missing templates, the viewport and the content.
 */
#include "client/gui/lists/XListTreeView.h"

#include "client/gui/base/HideTemplate.h"
#include "client/gui/controls/XButton.h"
#include "client/gui/touch/XScrollRect.h"
#include "client/gui/views/ItemRenderer.h"
#include "engine/objects/Register.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectMask.h"

using namespace XGUI;

REGISTER_ENUM(XListTreeView::Layout)
{
    c.Value("Horizontal", XListTreeView::Layout::Horizontal);
    c.Value("Vertical", XListTreeView::Layout::Vertical);
}

REGISTER(ListTreeObj, Counted)
{
    c.Field<&ListTreeObj::m_template>("template");
    c.Field<&ListTreeObj::m_size>("m_size");
    c.Field<&ListTreeObj::gap>("gap");
    c.Property<&ListTreeObj::size>("size");
}

REGISTER(XListTreeView, XView)
{
    c.Field<&XListTreeView::templates>("templates");
    c.Field<&XListTreeView::m_scrollRect>("m_scrollRect");
    c.Field<&XListTreeView::m_content>("m_content");
    c.Field<&XListTreeView::m_viewPort>("m_viewPort");
    c.Field<&XListTreeView::m_needEffect>("m_needEffect");
    c.Field<&XListTreeView::m_autoSelectFirst>("m_autoSelectFirst");
    c.Field<&XListTreeView::m_scrollToSelect>("m_scrollToSelect");
    c.Field<&XListTreeView::m_forceScroll>("m_forceScroll");
    c.Field<&XListTreeView::m_AutoScrollCenter>("m_AutoScrollCenter");
    c.Field<&XListTreeView::layout>("layout", Marks::Content);
    c.Field<&XListTreeView::m_top>("m_top", Marks::Content);
    c.Field<&XListTreeView::m_botton>("m_botton", Marks::Content);
    c.Field<&XListTreeView::m_right>("m_right", Marks::Content);
    c.Field<&XListTreeView::m_left>("m_left", Marks::Content);
    c.Callback<&XListTreeView::onItemClick>("onItemClick");
    c.Callback<&XListTreeView::onItemSelected>("onItemSelected");
    c.Callback<&XListTreeView::onItemPlayTween>("onItemPlayTween");
    c.Callback<&XListTreeView::onShowItem>("onShowItem");
    c.Callback<&XListTreeView::onCircleItem>("onCircleItem");
    c.Operation<&XListTreeView::ClearItems>("ClearItems");
    c.Operation<&XListTreeView::SetData>("SetData");
    c.Operation<&XListTreeView::GetTreeItem>("GetTreeItem");
    c.Operation<&XListTreeView::CancelSelected>("CancelSelected");
    c.Operation<&XListTreeView::SetSeleIndex>("SetSeleIndex");
    c.Operation<&XListTreeView::LayerNotClick>("LayerNotClick");
    c.Operation<&XListTreeView::ForceCountLayer>("ForceCountLayer");
    c.Operation<&XListTreeView::OnScrollToItem>("OnScrollToItem");
    c.Operation<&XListTreeView::ScrollToTop>("ScrollToTop");
    c.Operation<&XListTreeView::ScrollToBottom>("ScrollToBottom");
}

// A size other than zero takes precedence over the template. Otherwise the template's size is
// stored on first use, and later changes to the template are not followed. Without a template the
// result stays zero.
Vector2 ListTreeObj::size()
{
    if (const RectTransform* rect = m_template ? RectTransform::Of(m_template->transform()) : nullptr;
        rect && NearlyEqual(m_size, Vector2(0)))
        m_size = rect->sizeDelta();
    return m_size;
}

void XListTreeView::OnCreate()
{
    if (sceneObject()->GetComponentInParent<Canvas>(true)) // otherwise its size is not known yet
        AnchorMiddle();
}

void XListTreeView::AnchorMiddle()
{
    // Runs once, from OnCreate or else from Start, so a position or size set later is not
    // overwritten.
    if (std::exchange(m_isAnchored, true))
        return;
    RectTransform* rect = RectTransform::Of(transform());
    if (!rect)
        rect = AddComponent<RectTransform>();
    // Has to be read before the anchors move. `sizeDelta` is relative to the anchors: a view
    // stretched over a parent 800 wide may have a delta of 0, which would mean a width of 0 once
    // both anchors meet in one point. Writing 800 keeps it.
    const Vector2 size = rect->size();
    rect->setAnchorMin(Vector2(0.5f));
    rect->setAnchorMax(Vector2(0.5f));
    rect->setPivot(Vector2(0.5f));
    rect->setSizeDelta(size);
}

void XListTreeView::Start()
{
    AnchorMiddle();
    auto make = [](const char* name, Transform* parent)
    { return SceneObject::Make(name, parent)->AddComponent<RectTransform>(); };
    // A single plain button of 200 by 20 then serves all levels.
    if (templates.empty())
    {
        RectTransform* rect = make("template", transform());
        rect->setSizeDelta({200, 20});
        rect->AddComponent<XButton>();
        templates.push_back(New<ListTreeObj>(rect->sceneObject()));
    }
    for (const Ref<ListTreeObj>& each : templates)
        if (each)
            HideTemplate(each->m_template);
    if (!m_viewPort)
    {
        m_viewPort = make("ViewPort", transform());
        m_viewPort->AddComponent<RectMask>();
    }
    // Anchors in opposite corners and a delta of zero make the viewport fill the view. Its pivot
    // is the upper left corner.
    m_viewPort->setAnchorMin(Vector2(0));
    m_viewPort->setAnchorMax(Vector2(1));
    m_viewPort->setPivot({0, 1});
    m_viewPort->setSizeDelta(Vector2(0));
    // Comes after the viewport, which is the parent of a content created here. A content that was
    // assigned stays where it is.
    if (!m_content)
        m_content = make("Content", m_viewPort);
    AnchorUpperLeft(*m_content);
    m_content->setAnchoredPosition(Vector2(0));
    if (m_scrollRect && m_scrollRect->onValueChanged)
    {
        // Scripts may call this before the first frame does.
        m_scrollRect->onValueChanged->RemoveListener(this, &XListTreeView::Scrolled);
        m_scrollRect->onValueChanged->AddListener(this, &XListTreeView::Scrolled);
    }
}

void XListTreeView::Update()
{
    // Each flag is cleared before its work is done, so a request made meanwhile is kept for the
    // next frame or a later step. Reading comes before cancelling, so that a cancellation also
    // reaches the new rows.
    if (std::exchange(validDatas, false))
    {
        ReadTree();
        validDraw = true;
    }
    if (std::exchange(vaildCancelSelect, false))
    {
        CancelAll();
        validDraw = true;
    }
    if (std::exchange(validUpdate, false))
    {
        // Closed rows and rows out of view are left out.
        for (const Ref<TreeItem>& row : m_rows)
            row->needRefresh = row->isOpen && row->visible;
        validDraw = true;
    }
    // The positions of new rows are required to find the visible ones.
    if (validDraw)
        CountAbsoluteCoordinates();
    // The exchange stands first so that `validView` is cleared even when `validDraw` already
    // decides the result. The same goes for `m_hasNew` below.
    if (std::exchange(validView, false) || validDraw)
        OnVisualization();
    const bool changes = std::exchange(m_hasNew, false) || validDraw;
    // OutSideOperation only runs in a frame without new rows or a new layout, when the positions
    // have settled. After new text that is the next frame at the earliest.
    if (!changes)
        return OutSideOperation();
    if (std::exchange(validDraw, false))
    {
        CountAbsoluteCoordinates(); // objects can be larger than their template
        PlaceRows();
    }
    onItemPlayTween.Raise();
}

void XListTreeView::SetData(const std::string& json)
{
    if (json.empty())
        return;
    // Repeating the last text skips parsing and keeps all rows. If different texts arrive within
    // one frame, only the last is read.
    if (json == m_treeJson)
        validUpdate = true;
    else
        validDatas = true;
    m_treeJson = json;
}

TreeItem* XListTreeView::GetTreeItem(const std::string& key) const
{
    // Until the next Update after SetData this still answers from the old tree. The map owns the
    // row, so callers that run scripts or keep the pointer should hold a reference. The root can
    // be found too, under its own key.
    auto found = m_totalItem.find(key);
    return found == m_totalItem.end() ? nullptr : found->second.get();
}

void XListTreeView::SetSeleIndex(const std::string& key)
{
    // One request is kept and the last key wins. An empty key doesn't withdraw it; CancelSelected
    // does.
    if (!key.empty())
        valid_seleIndex_step1 = key;
}

void XListTreeView::CancelSelected()
{
    // Also drops selections requested earlier in the frame and lifts the blocks set by
    // LayerNotClick. A SetSeleIndex made after this call is kept.
    vaildCancelSelect = true;
    layerNotClickMap.clear();
    valid_seleIndex_step1.clear();
    valid_seleIndex_step2.clear();
}

void XListTreeView::LayerNotClick(std::int32_t layer, bool)
{
    // Blocked levels add up until CancelSelected clears them.
    layerNotClickMap.insert(layer);
}

void XListTreeView::OnScrollToItem(const std::string& key)
{
    if (!key.empty())
        m_vaild_scrollToItm = key;
}

void XListTreeView::ScrollToTop(float time)
{
    // The time is shared with ScrollToBottom, so the later call sets it for both.
    vaild_scrollTop = true;
    smoothTime = time;
}

void XListTreeView::ScrollToBottom(float time)
{
    vaild_scrollBotton = true;
    smoothTime = time;
}

void XListTreeView::ClearEvent()
{
    XView::ClearEvent();
    // Removes the listeners of others as well as Scrolled, so the list no longer follows scrolling
    // until Start registers it again.
    if (m_scrollRect && m_scrollRect->onValueChanged)
        m_scrollRect->onValueChanged->RemoveAllListeners();
    onItemClick = nullptr;
    onItemSelected = nullptr;
    onItemPlayTween = nullptr;
    onShowItem = nullptr;
    onCircleItem = nullptr;
}

void XListTreeView::OnDestroy()
{
    XView::OnDestroy();
    m_scrollRect = nullptr;
    m_viewPort = nullptr;
    m_content = nullptr;
    templates.clear();
}

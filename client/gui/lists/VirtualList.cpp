/*
 * Keeps objects for the items of a list and reuses them as items come and go. Update lays the list
 * out again when m_Recalculate is set, then works through two queues: m_WaitCreateList for items
 * without an object and m_WaitFrameUpdateIndexList for items to be filled by listeners.
 * MakeVisible answers with a live item, a pooled one, or none after queueing the index. Recycle
 * moves an item from m_ListItems, keyed by index, to m_RecyclePool, keyed by age. Listeners may
 * change or clear the list at each call, which is why many steps copy references and test again.
 */
#include "client/gui/lists/VirtualList.h"

#include "client/core/EngineExtension.h"
#include "client/gui/base/HideTemplate.h"
#include "client/gui/base/LimitItems.h"
#include "client/gui/touch/XScrollRect.h"
#include "engine/io/Text.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/MadeAtRuntime.h"
#include "engine/objects/Register.h"
#include "engine/ui/LayoutGroup.h"

using namespace XGUI;

REGISTER_ENUM(VirtualList::ListLayout)
{
    // The names of both list classes lead to this one enumeration, so either can be used to look
    // it up.
    c.Alias("XGUI::XListView::ListLayout");
    c.Alias("XGUI::XAnnulusListView::ListLayout");
    c.Value("Horizontal", VirtualList::ListLayout::Horizontal);
    c.Value("Vertical", VirtualList::ListLayout::Vertical);
    c.Value("Grid", VirtualList::ListLayout::Grid);
    c.Value("Custom", VirtualList::ListLayout::Custom);
}

REGISTER_ENUM(VirtualList::GridConstraint)
{
    c.Alias("XGUI::XListView::GridConstraint");
    c.Alias("XGUI::XAnnulusListView::GridConstraint");
    c.Value("ColumnCount", VirtualList::GridConstraint::ColumnCount);
    c.Value("RowCount", VirtualList::GridConstraint::RowCount);
}

REGISTER(VirtualList::ListItemRenderer, ItemRenderer)
{
    c.Alias("XGUI::XListView::ListItemRenderer");
    c.Alias("XGUI::XAnnulusListView::ListItemRenderer");
    c.Field<&VirtualList::ListItemRenderer::offset>("offset", Marks::ReadWrite);
    c.Field<&VirtualList::ListItemRenderer::recyclePos>("recyclePos", Marks::ReadWrite);
    c.Property<&VirtualList::ListItemRenderer::moveRect>("moveRect");
}

REGISTER(VirtualList, TemplateView)
{
    c.Field<&VirtualList::xScrollRect>("m_ScrollRect", "xScrollRect");
    c.Field<&VirtualList::waitCreateCount>("m_WaitCreateCount", "waitCreateCount");
    c.Field<&VirtualList::customNotRecalculate>("customNotRecalculate");
    c.Field<&VirtualList::preCreateItemGameObject>("preCreateItemGameObject", Marks::ReadWrite);
    c.Field<&VirtualList::m_DataCount>("m_DataCount", Marks::Content);
    c.Field<&VirtualList::m_ListLayout>("m_ListLayout", Marks::Content);
    c.Field<&VirtualList::m_Spacing>("m_Spacing", Marks::Content);
    c.Field<&VirtualList::m_GridConstraint>("m_GridConstraint", Marks::Content);
    c.Field<&VirtualList::m_GridConstraintCount>("m_GridConstraintCount", Marks::Content);
    c.Field<&VirtualList::m_Template>("m_Template", Marks::Content);
    c.Field<&VirtualList::m_TemplateAsset>("m_TemplateAsset", "templateAsset");
    c.Field<&VirtualList::m_ControllChildSize>("m_ControllChildSize", Marks::Content);
    c.Field<&VirtualList::m_CellSize>("m_CellSize", Marks::Content);
    c.Field<&VirtualList::m_IsCacheItem>("m_IsCacheItem", Marks::Content);
    c.Field<&VirtualList::m_RecycleDeActive>("m_RecycleDeActive", Marks::Content);
    c.Field<&VirtualList::m_AnchorsAutoChange>("m_AnchorsAutoChange", Marks::Content);
    c.Field<&VirtualList::m_IsBatch>("m_IsBatch", Marks::Content);

    c.Property<&VirtualList::dataCount, &VirtualList::setDataCount>("dataCount");
    c.Property<&VirtualList::layout, &VirtualList::setLayout>("layout");
    c.Property<&VirtualList::horizontalSpacing, &VirtualList::setHorizontalSpacing>("horizontalSpacing");
    c.Property<&VirtualList::verticalSpacing, &VirtualList::setVerticalSpacing>("verticalSpacing");
    c.Property<&VirtualList::itemTemplate, &VirtualList::setItemTemplate>("template");
    c.Property<&VirtualList::itemSize>("itemSize");
    c.Property<&VirtualList::GridConstraintCount>("GridConstraintCount");
    c.Property<&VirtualList::listItems>("listItems");
    c.Property<&VirtualList::scrollOffset>("scrollOffset");
    c.Property<&VirtualList::content>("content");
    c.Property<&VirtualList::viewRect>("viewRect");
    c.Property<&VirtualList::velocity, &VirtualList::setVelocity>("velocity");
    c.Property<&VirtualList::onCreateRenderer>("onCreateRenderer");
    c.Property<&VirtualList::onUpdateRenderer>("onUpdateRenderer");
    c.Property<&VirtualList::onRecycleRenderer>("onRecycleRenderer");
    c.Property<&VirtualList::onUpdateRendererLua>("onUpdateRendererLua");
    c.Property<&VirtualList::onRecycleRendererLua>("onRecycleRendererLua");
    c.Property<&VirtualList::onUpdatePost>("onUpdatePost");
    c.Property<&VirtualList::onDataUpdateComplete>("onDataUpdateComplete");

    c.Operation<&VirtualList::Update>("Update");
    c.Operation<&VirtualList::GetItemRenderer>("GetItemRenderer");
    c.Operation<&VirtualList::GetItemPositionByIndex>("GetItemPositionByIndex");
    c.Operation<&VirtualList::ScrollToIndex>("ScrollToIndex");
    c.Operation<&VirtualList::ScrollToVisible>("ScrollToVisible");
    c.Operation<&VirtualList::StopScrollTween>("StopScrollTween");
    c.Operation<&VirtualList::LoadTemplateAsset>("LoadTemplateAsset");
    c.Operation<&VirtualList::ForceRefresh>("ForceRefresh");
    c.Operation<&VirtualList::ClearAll>("ClearAll");
}

namespace
{
/// Calls a listener and catches its exceptions. False when there was one.
template <class... A>
bool Tell(Ref<Event<A...>> event, std::type_identity_t<A>... arguments)
{
    // An event that does not exist counts as success, so callers go on with their next step. The
    // reference is passed by value and keeps the event alive while its own listeners run.
    if (!event)
        return true;
    try
    {
        event->listeners(arguments...);
        return true;
    }
    catch (const std::exception& error)
    {
        // The exception ends here, so a failing listener does not stop the queue that is being
        // worked through.
        ReportCallbackError(error);
        return false;
    }
}
} // namespace

void VirtualList::ListItemRenderer::SetData(int index, SceneObject& object)
{
    ItemRenderer::SetData(index, object);
    object.SetActive(true);
    // Without such a child, m_MoveRect keeps its former value.
    if (Transform* button = object.transform()->Find("Button"))
        m_MoveRect = RectTransform::Of(button);
}

void VirtualList::OnCreate()
{
    if (m_Template && !m_TemplateAsset.empty())
        Log::Warning(Format("同时含有m_Template和m_TemplateAsset请检查你的预制体 {0}", m_TemplateAsset));
    // Zero stands for the common number. A negative value is kept, and makes InvokeUpdateEvent
    // call listeners at once instead of queueing.
    if (waitCreateCount == 0)
        waitCreateCount = std::max(commonCreateCount(), 0);
    HideTemplate(m_Template);
    ReadTemplateSize(m_ItemSize);
}

void VirtualList::setDataCount(int count)
{
    if (!m_Viewport)
        FindView(); // scripts may scroll before the first frame
    // A copy of a filled list has its number, and no items yet.
    m_Recalculate |= count > 0 && !m_IsLaidOut;
    Change(m_DataCount, count);
}

void VirtualList::FindView()
{
    if (!xScrollRect)
        xScrollRect = GetComponent<XScrollRect>();
    // Each listener is removed before it is added, so that calls from both setDataCount and Start
    // leave one of each.
    if (xScrollRect)
    {
        m_Viewport = xScrollRect->viewport();
        m_Content = xScrollRect->content;
        // Scripts may call this before the first frame does.
        xScrollRect->onValueChanged->RemoveListener(this, &VirtualList::OnScrollValueChanged);
        xScrollRect->onValueChanged->AddListener(this, &VirtualList::OnScrollValueChanged);
        xScrollRect->beforeMove.Remove(this, &VirtualList::SizeWaiting);
        xScrollRect->beforeMove.Add(this, &VirtualList::SizeWaiting);
    }
    else
    {
        // Without a scroll view, the list's own rectangle is the view, and its child "Content"
        // holds the items. If there is no such child, the list holds them itself.
        m_Viewport = RectTransform::Of(transform());
        m_Content = RectTransform::Of(transform()->Find("Content"));
        if (!m_Content)
            m_Content = m_Viewport;
    }
}

void VirtualList::Start()
{
    FindView();
    if (m_Content && !m_IsBatch)
        EngineExtension::SetLayer(*m_Content, "UI");
    // In the custom layout the children of the content are slots, and their order decides which
    // index each one gets. The template and children whose name starts with "Ignore" are no slots.
    if (m_Content && m_ListLayout == ListLayout::Custom)
    {
        m_ContentLayoutGroup = m_Content->GetComponent<LayoutGroup>();
        m_CustomParents.clear();
        for (Transform* child : m_Content->children())
            if (!child->name().starts_with("Ignore") && child->sceneObject() != m_Template)
                m_CustomParents.emplace_back(child);
    }
    if (!m_Template)
        LoadTemplate();
}

void VirtualList::OnLoadComplete()
{
    // The template could not be measured before it was loaded, so its size is read ahead of the
    // refresh.
    ReadTemplateSize(m_ItemSize);
    ForceRefresh();
}

void VirtualList::setItemTemplate(Ref<SceneObject> object)
{
    if (object == m_Template)
        return;
    // Live and pooled items are copies of the old template and must not be reused for the new one.
    // Setting the same template again returns above and keeps them.
    ClearAll();
    m_Template = std::move(object);
}

void VirtualList::Update()
{
    // Requests and queues are kept meanwhile, and are handled once the template and content exist.
    // customNotRecalculate also holds back creation and updates.
    if (!m_Template || !m_Content || customNotRecalculate)
        return;
    // The order lets an item be laid out, created and filled within one frame, as each step fills
    // the queue of the next.
    if (m_Recalculate)
        Recalculate();
    if (!m_WaitCreateList.empty())
        CreateWaiting();
    UpdateWaiting();
    // When a listener has asked for another layout, the present positions are out of date, and
    // scrolling waits for the new ones.
    if (!m_Recalculate)
        ScrollWaiting(); // to an item that was just created
}

void VirtualList::Recalculate()
{
    if (m_ListLayout == ListLayout::Custom)
        LimitItems(m_DataCount, *this); // every item has an object
    // Remembered to notice requests made by listeners during this pass. If the counter has changed
    // by the end, m_Recalculate stays set for the next frame, otherwise it is cleared. It must
    // remain set during UpdateView, because MakeVisible refreshes live items just while it is set.
    const int requests = m_requests;
    ReadTemplateSize(m_ItemSize);
    SizeContent();
    m_IsLaidOut = true;
    UpdateView();
    ScrollWaiting();
    // Changes by listeners take effect in the next frame.
    m_Recalculate = m_requests != requests;
    // An empty list puts nothing in the queue, so CreateWaiting would not report the end. A list
    // without a limit per frame reports here as well.
    if (m_DataCount <= 0 || waitCreateCount <= 0)
        Tell(m_OnUpdatePost, 0);
}

void VirtualList::CreateWaiting()
{
    // With a limit of 5, twelve waiting items take three frames: 5, 5 and 2. A limit of zero or
    // less still creates one per frame. The queue and the template are tested in each round
    // because listeners called by Create may clear them.
    for (int i = std::max(waitCreateCount, 1); i > 0 && !m_WaitCreateList.empty() && m_Template; --i)
    {
        const int oldest = m_WaitCreateList.front();
        // Removed before the call, since listeners may change the queue while the item is created.
        m_WaitCreateList.erase(m_WaitCreateList.begin());
        Create(oldest);
    }
    if (m_WaitCreateList.empty())
        Tell(m_OnUpdatePost, 0);
}

void VirtualList::OnScrollValueChanged(Vector2)
{
    // Recycling and reuse happen while scrolling, not in the next Update, and so does the filling
    // below. With a layout pending, the filling is left to Update.
    UpdateView();
    // Rows that come into view are not drawn with the content of those that have left it.
    if (!m_Recalculate && m_ListLayout != ListLayout::Custom)
        UpdateWaiting();
}

void VirtualList::UpdateWaiting()
{
    const std::int64_t frame = Clock::frameCount();
    // Scrolling and Update both come here and share one limit per frame. With a limit of 3, two
    // updates during scrolling leave one for Update.
    if (std::exchange(m_updateFrame, frame) != frame)
        m_updated = 0;
    while (m_updated < std::max(waitCreateCount, 1) && !m_WaitFrameUpdateIndexList.empty())
    {
        int index = m_WaitFrameUpdateIndexList.front();
        m_WaitFrameUpdateIndexList.erase(m_WaitFrameUpdateIndexList.begin());
        // An item that returned to the view may still have no object.
        if (m_Template && std::erase(m_WaitCreateList, index))
            Create(index);
        // An item recycled in the meantime is passed over and does not count towards the limit.
        if (auto live = m_ListItems.find(index); live != m_ListItems.end())
        {
            // Read before the listeners run, as they may remove the item and make the iterator
            // invalid.
            int id = live->second->instanceID();
            InvokeUpdateEvent(*live->second, false);
            ++m_updated;
            // Reported when both queues are empty, so not while items still wait for their object.
            // The items are shaped after the listeners, and not if one of them failed.
            if (m_WaitFrameUpdateIndexList.empty() && m_WaitCreateList.empty() &&
                Tell(m_OnDataUpdateComplete, id))
                ShapeItems();
        }
    }
}

void VirtualList::Create(int index)
{
    // The list may have changed since the request.
    if (index >= m_DataCount)
        return;
    auto item = New<ListItemRenderer>();
    item->offset = m_ListLayout == ListLayout::Custom ? Vector2(0) : OffsetOf(index);
    SceneObject* object = MakeObject(ParentOf(index));
    EngineExtension::TryAddComponent<MadeAtRuntime>(*object);
    item->SetData(index, *object);
    // Entered before any listener is called, so that GetItemRenderer already finds the item from
    // within them.
    m_ListItems[index] = item;
    Fit(*item, item->offset);
    if (Tell(m_OnCreateRenderer, item))
        ShapeItems();
    InvokeUpdateEvent(*item);
}

SceneObject* VirtualList::MakeObject(Transform* parent)
{
    if (preCreateItemGameObject.empty() || !preCreateItemGameObject.front())
        return MakeCopy(parent);
    // Holds the object while its entry is erased from the list of prepared ones.
    Ref<SceneObject> ready = preCreateItemGameObject.front();
    preCreateItemGameObject.erase(preCreateItemGameObject.begin());
    ready->transform()->SetParent(parent, false);
    return ready;
}

Transform* VirtualList::ParentOf(int index) const
{
    // With four slots, index 4 and above go to the content itself, and so does an index whose slot
    // has been destroyed.
    bool hasSlot = m_ListLayout == ListLayout::Custom && index < static_cast<int>(m_CustomParents.size()) &&
                   m_CustomParents[index];
    return hasSlot ? m_CustomParents[index].get() : m_Content.get();
}

VirtualList::ListItemRenderer* VirtualList::GetItemRenderer(int index) const
{
    auto live = m_ListItems.find(index);
    // Items that are pooled or still waiting to be created give null.
    return live == m_ListItems.end() ? nullptr : live->second.get();
}

Ref<VirtualList::ListItemRenderer> VirtualList::MakeVisible(int index, Vector2 offset)
{
    auto live = m_ListItems.find(index);
    // A refresh replaces objects that scripts have destroyed.
    if (live != m_ListItems.end() && m_Recalculate && !live->second->gameObject())
    {
        m_ListItems.erase(live);
        live = m_ListItems.end();
    }
    if (live != m_ListItems.end())
    {
        Ref<ListItemRenderer> item = live->second;
        // Plain scrolling returns a live item untouched. It is placed and filled again during a
        // layout, when its offset or data may have changed.
        if (m_Recalculate)
        {
            Place(*item, offset);
            InvokeUpdateEvent(*item);
        }
        return item;
    }
    // Scripts may have destroyed pooled objects.
    while (!m_RecyclePool.empty() && !m_RecyclePool.begin()->second->gameObject())
        m_RecyclePool.erase(m_RecyclePool.begin());
    if (!m_RecyclePool.empty())
        return Reuse(index, offset);
    // The same index may be asked for at each scroll step before its turn comes, and must not be
    // created twice. Null tells the caller that there is no item yet.
    if (!isQueued(index))
        m_WaitCreateList.push_back(index);
    return nullptr;
}

bool VirtualList::isQueued(int index) const
{
    return std::ranges::find(m_WaitCreateList, index) != m_WaitCreateList.end();
}

Ref<VirtualList::ListItemRenderer> VirtualList::Reuse(int index, Vector2 offset)
{
    // The lowest key belongs to the item that was recycled first. The caller has made sure that
    // the pool is not empty.
    auto chosen = m_RecyclePool.begin();
    // Items in slots return to their position with the same object.
    if (m_ListLayout == ListLayout::Custom)
        chosen =
            std::ranges::find_if(m_RecyclePool, [index](const auto& entry)
                                 { return entry.second->index() == index && entry.second->gameObject(); });
    // No pooled item had this index before, so the oldest one serves.
    if (chosen == m_RecyclePool.end())
        chosen = m_RecyclePool.begin();
    // The node of the map is reused, so that scrolling does not allocate memory.
    auto oldest = m_RecyclePool.extract(chosen);
    Ref<ListItemRenderer> item = oldest.mapped();
    oldest.key() = index;
    // An insert does not replace an existing entry, so the index must not be live. MakeVisible has
    // checked that before it comes here.
    m_ListItems.insert(std::move(oldest));
    // The index may have been queued while the pool was empty. It has an object now and needs no
    // new one.
    std::erase(m_WaitCreateList, index);

    Ref<SceneObject> object = item->gameObject();
    item->SetData(index, *object);
    if (m_ListLayout == ListLayout::Custom)
        object->transform()->SetParent(ParentOf(index), false);
    Fit(*item, offset);
    // Comes after the new parent and Fit, which may both move the object. This is the position
    // that Recycle saved.
    if (m_ListLayout == ListLayout::Custom)
        object->transform()->setLocalPosition(item->recyclePos);
    InvokeUpdateEvent(*item);
    return item;
}

void VirtualList::InvokeUpdateEvent(ListItemRenderer& updated, bool addWait)
{
    Ref<ListItemRenderer> item(&updated); // a listener may clear the list
    // Listeners are called at once when there is no limit per frame, or when UpdateWaiting has
    // taken the item from the queue. Otherwise the index is queued, and one that is already
    // waiting is not added again.
    if (waitCreateCount <= 0 || !addWait)
    {
        // The second event passes the instance id in place of the item, and is skipped when a
        // listener of the first one failed.
        if (Tell(m_OnUpdateRenderer, item))
            Tell(m_OnUpdateRendererLua, item->instanceID());
    }
    else if (std::ranges::find(m_WaitFrameUpdateIndexList, item->index()) == m_WaitFrameUpdateIndexList.end())
        m_WaitFrameUpdateIndexList.push_back(item->index());
}

void VirtualList::Recycle(int index)
{
    // The node is empty when the index is not live, so recycling an index twice does no harm.
    auto node = m_ListItems.extract(index);
    if (!node)
        return;
    Ref<ListItemRenderer> item = node.mapped();
    // Saved before the object is moved out of sight below, so that Reuse can put it back.
    if (item->gameObject())
        item->recyclePos = item->gameObject()->transform()->localPosition();
    // One above the highest key, so keys grow with the time of recycling: after 3, 4 and 7 comes
    // 8. Reuse relies on this to find the oldest at the beginning.
    node.key() = m_RecyclePool.empty() ? 0 : m_RecyclePool.rbegin()->first + 1;
    m_RecyclePool.insert(m_RecyclePool.end(), std::move(node));

    // The item is already in the pool at this point, so a listener that asks for another index can
    // get this very item.
    if (Tell(m_OnRecycleRenderer, item))
        Tell(m_OnRecycleRendererLua, item->instanceID());
    // A listener may have destroyed it, or shown it again.
    if (!item->gameObject() || GetItemRenderer(item->index()) == item)
        return;
    // Either way the object leaves the view. In the second case it stays active, at a position far
    // outside.
    if (m_RecycleDeActive)
        item->gameObject()->SetActive(false);
    else
        item->gameObject()->transform()->setLocalPosition({-9999, -9999, 0});
}

void VirtualList::ClearAll()
{
    // Each map is emptied before its items are destroyed, so code that runs during the destruction
    // finds no entry for them. The two queues are left as they are.
    for (Items* items : {&m_RecyclePool, &m_ListItems})
        for (const auto& [key, item] : std::exchange(*items, {}))
            item->Destroy();
}

void VirtualList::ClearEvent()
{
    XView::ClearEvent();
    Drop(m_OnCreateRenderer);
    Drop(m_OnRecycleRenderer);
    Drop(m_OnRecycleRendererLua);
    Drop(m_OnUpdateRenderer);
    Drop(m_OnUpdateRendererLua);
    Drop(m_OnUpdatePost);
}

void VirtualList::OnDestroy()
{
    TemplateView::OnDestroy();
    ClearAll();
    // Listeners may call this during an update.
    m_DataCount = 0;
    m_WaitCreateList.clear();
    m_WaitFrameUpdateIndexList.clear();
}

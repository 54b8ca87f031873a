/*
 * Lays out chat messages below each other in a scroll view, and gives objects only to those near
 * the visible part. `InsertItem` queues a message; `CheckInsertOrder` inserts it once no template
 * is loading, has scripts fill its node, then measures and stacks it. `UpdateView`, called after
 * layout changes and while scrolling, returns distant nodes to the pool and shows those coming
 * into view. `m_chatRecycleList` keeps position and size of messages without a node as well.
 * `m_order` holds iterators into it and `m_shown` its indices, so an entry must leave both of them
 * before it is erased.
 */
#include "client/gui/messages/XChatComponent.h"

#include "client/assets/AssetCache.h"
#include "client/assets/AssetUtility.h"
#include "client/core/UIAdpat.h"
#include "client/core/XLogger.h"
#include "client/gui/base/MakeItem.h"
#include "client/gui/base/TakeLiving.h"
#include "client/gui/touch/XScrollRect.h"
#include "engine/objects/Register.h"
#include "engine/ui/Layout.h"

using namespace XGUI;
using namespace AssetManagement;

REGISTER(XChatComponent, XView)
{
    c.Field<&XChatComponent::m_fontName>("m_fontName", Marks::Content);
    c.Field<&XChatComponent::m_limitNum>("m_limitNum", Marks::Content);
    c.Field<&XChatComponent::m_ScorllToTop>("m_ScorllToTop", Marks::Content);
    c.Field<&XChatComponent::isScroll>("isScroll", Marks::Content);
    c.Field<&XChatComponent::m_upHide>("m_upHide", Marks::Content);
    c.Field<&XChatComponent::m_lowerHide>("m_lowerHide", Marks::Content);
    c.Field<&XChatComponent::m_UpArrow>("m_UpArrow", Marks::Content);
    c.Field<&XChatComponent::m_DownArrow>("m_DownArrow", Marks::Content);
    c.Property<&XChatComponent::scrollRect>("scrollRect");
    c.Property<&XChatComponent::onCreateRenderer>("onCreateRenderer");
    c.Property<&XChatComponent::onUpdateRendererLua>("onUpdateRendererLua");
    c.Property<&XChatComponent::onRecycleRendererLua>("onRecycleRendererLua");
    c.Property<&XChatComponent::onRemoveRendererLua>("onRemoveRendererLua");
    c.Operation<&XChatComponent::InsertItem>("InsertItem");
    c.Operation<&XChatComponent::CalculatePos>("CalculatePos");
    c.Operation<&XChatComponent::ScrollToIndex>("ScrollToIndex");
    c.Operation<&XChatComponent::GetItemPositionByIndex>("GetItemPositionByIndex");
    c.Operation<&XChatComponent::CheckInsertOrder>("CheckInsertOrder");
    c.Operation<&XChatComponent::ClearAll>("ClearAll");
}

XScrollRect* XChatComponent::scrollRect() const
{
    return GetComponent<XScrollRect>();
}

// Null without a scroll view, so callers have to check the result.
RectTransform* XChatComponent::content() const
{
    const XScrollRect* scroll = scrollRect();
    return scroll ? scroll->content.get() : nullptr;
}

void XChatComponent::Start()
{
    XScrollRect* scroll = scrollRect();
    if (!scroll || !scroll->onValueChanged)
        return;
    // Scripts may call this before the first frame does.
    scroll->onValueChanged->RemoveListener(this, &XChatComponent::Scrolled);
    scroll->onValueChanged->AddListener(this, &XChatComponent::Scrolled);
}

// Adding messages

bool XChatComponent::InsertItem(std::int32_t templateIndex, std::int32_t insertIndex)
{
    if (!content() || (!FindTemplate(templateIndex) && !LoadTemplate(templateIndex)))
        return false;
    // Read after `LoadTemplate`, so a load that has just started counts as waiting. The result is
    // thus false both for a message that has to wait and for one that was refused.
    const bool waits = m_inserting || !m_loaders.empty();
    m_insertOrder.push_back({templateIndex, insertIndex});
    CheckInsertOrder(templateIndex);
    return !waits;
}

// Inserts what it can, strictly in the order of the calls: a single template that is still loading
// holds back messages of other templates too. The index passed in has no influence.
void XChatComponent::CheckInsertOrder(std::int32_t)
{
    // Messages that scripts insert while they fill another one wait here, too.
    while (!m_inserting && m_loaders.empty() && !m_insertOrder.empty())
    {
        const XChatInsertData next = m_insertOrder.front();
        m_insertOrder.pop_front();
        // A message whose template failed to load is skipped here, so it does not block the ones
        // behind it.
        if (FindTemplate(next.templateIndex))
            Insert(next);
    }
    if (m_insertOrder.empty())
        if (const auto waiting = std::exchange(m_waitingScroll, {}))
            ScrollToIndex(waiting->first, waiting->second);
}

void XChatComponent::Insert(XChatInsertData data)
{
    m_inserting = true;
    // A known index keeps its entry and its template. It is only filled again, and `Refit` then
    // corrects its height.
    if (!m_chatRecycleList.contains(data.insertIndex))
    {
        DropOldest();
        m_chatRecycleList[data.insertIndex].templateIndex = data.templateIndex;
    }
    Show(data.insertIndex);
    // Released only after `Show`, which calls scripts. What they insert meanwhile stays in the
    // queue for the loop in `CheckInsertOrder`.
    m_inserting = false;
    CalculatePos(isScroll, data.insertIndex);
    Refit(data.insertIndex);
}

/// A message that is inserted again may have got a longer text.
void XChatComponent::Refit(std::int32_t insertIndex)
{
    const auto found = m_chatRecycleList.find(insertIndex);
    if (found == m_chatRecycleList.end() || !found->second.node || !found->second.node->transform())
        return;
    XChatRecycleData& message = found->second;
    // The layout has to be rebuilt first, or `Measure` would still read the size from before the
    // text changed.
    Layout::Rebuild(*message.node->transform());
    if (!Measure(message))
        return;
    // `pos.y` is negative downwards, so this is the lower end of the message. At -120 with a
    // height of 40, the next one starts 160 below the top.
    Stack(std::next(found), message.size.y - message.pos.y);
    FitContent();
}

void XChatComponent::DropOldest()
{
    // Zero or less means no limit. With a limit of 100, the message with the lowest index goes
    // when there are already 100.
    if (m_limitNum <= 0 || static_cast<std::int32_t>(m_chatRecycleList.size()) < m_limitNum)
        return;
    const std::int32_t dropped = m_chatRecycleList.begin()->first;
    if (m_OnRemoveRendererLua)
        m_OnRemoveRendererLua->Invoke(dropped); // first, while scripts can still find its object
    // Looked up again, because the scripts called above may have removed it, for example with
    // `ClearAll`.
    auto oldest = m_chatRecycleList.find(dropped);
    if (oldest == m_chatRecycleList.end())
        return;
    // All others move up. The visible part stays in place.
    if (RectTransform* all = content(); all && !isScroll)
    {
        const Vector2 place = all->anchoredPosition();
        // The content moves by the height of the dropped message, but not past 0: with a height of
        // 40, 300 becomes 260 and 20 becomes 0. A position that is already negative stays as it
        // is.
        all->setAnchoredPosition(
            {place.x, std::min(place.y, std::max(place.y - oldest->second.size.y, 0.0f))});
    }
    Hide(oldest->second);
    std::erase(m_shown, dropped);
    // The iterator becomes invalid with the erasure below, so it has to leave `m_order` first.
    std::erase(m_order, oldest);
    m_chatRecycleList.erase(oldest);
    contentSizeY = Stack(m_chatRecycleList.begin(), 0);
}

/// Places a message at a distance from the top, and all following ones below it. Returns the end of the last one.
float XChatComponent::Stack(Messages::iterator first, float top)
{
    for (; first != m_chatRecycleList.end(); ++first)
    {
        XChatRecycleData& message = first->second;
        // Only the position is rounded, not the running sum, so errors do not add up. Three
        // messages of height 20.4 are placed at 0, -20 and -41.
        message.pos.y = std::nearbyint(-top);
        if (message.node)
            message.node->Active(first->first, message.pos.y, message.size);
        top += message.size.y;
    }
    return top;
}

// Gives a new message its place below the one before it. Does this once per message; later changes
// of its height are left to `Refit` and to the check of the shown messages below.
void XChatComponent::CalculatePos(bool follow, std::int32_t insertIndex)
{
    auto found = m_chatRecycleList.find(insertIndex);
    const bool isKnown = found != m_chatRecycleList.end();
    if (insertIndex == -1 || (isKnown && found->second.isCalculatePos))
        return;
    isScroll = follow;
    XScrollRect* scroll = scrollRect();
    if (!isKnown || !found->second.node || !scroll || !scroll->content)
        return;
    // Scripts may have changed other messages since.
    auto changed = found;
    // Finds the topmost message whose height has changed, from which everything below must be
    // stacked again. `Measure` comes before the comparison of the indices, so that the sizes of
    // the others are updated as well.
    for (const std::int32_t shown : m_shown)
        if (auto other = m_chatRecycleList.find(shown);
            other->second.isCalculatePos && Measure(other->second) && shown < changed->first)
            changed = other;
    XChatRecycleData& message = found->second;
    XChatRecycleData above; // empty for the first message, which starts at 0
    if (found != m_chatRecycleList.begin())
        above = std::prev(found)->second;
    message.node->CalculatePos(above.pos, above.size);
    Measure(message);
    if (message.node->transform())
        message.pos = message.node->transform()->localPosition();
    message.isCalculatePos = true;
    // Keeps `m_order` sorted by index, and so from top to bottom, which the searches in
    // `UpdateView` depend on.
    m_order.insert(std::ranges::lower_bound(m_order, insertIndex, {}, [](auto at) { return at->first; }),
                   found);
    // A late message may belong between others.
    if (std::next(changed) != m_chatRecycleList.end())
        Stack(std::next(changed), changed->second.size.y - changed->second.pos.y);

    FitContent();
}

void XChatComponent::FitContent()
{
    XScrollRect* scroll = scrollRect();
    if (!scroll || !scroll->content)
        return;
    const RectTransform* own = RectTransform::Of(transform());
    // Axis 1 is the height. The content is at least as high as the component itself, even with few
    // messages.
    scroll->content->SetSizeWithCurrentAnchors(1, std::max(contentSizeY, own->size().y));
    if (isScroll && m_ScorllToTop)
        scroll->ScrollToTop(0);
    else if (isScroll)
        scroll->ScrollToBottom(0);
    // The content may have been resized or scrolled, so other messages can be in view now.
    UpdateView();
}

bool XChatComponent::Measure(XChatRecycleData& message)
{
    const RectTransform* rect = message.node ? message.node->transform() : nullptr;
    if (!rect || rect->size() == message.size)
        return false;
    // Adds only the difference, so a message that grows from 40 to 55 adds 15, and a new one,
    // which starts at 0, its whole height. The total stays right without visiting the hidden
    // messages.
    contentSizeY += rect->size().y - message.size.y;
    message.size = rect->size();
    return true;
}

// Visible messages

void XChatComponent::Scrolled(Vector2 place)
{
    UpdateView();
    const RectTransform* own = RectTransform::Of(transform());
    if (m_DownArrow && own && content())
        m_DownArrow->SetActive(own->size().y < content()->size().y && place.y > 0.05f);
}

void XChatComponent::UpdateView()
{
    const XScrollRect* scroll = scrollRect();
    if (!scroll || !scroll->content)
        return;
    // Converts from the content's to the view's space: y * scale + offset.
    float offset = 0, scale = 1;
    for (const Transform* at = scroll->content; at && at != scroll->viewport(); at = at->parent())
    {
        // Goes up through the parents. With the content at 100 and no scaling, a message at -120
        // is at -20 in the view.
        offset = offset * at->localScale().y + at->localPosition().y;
        scale *= at->localScale().y;
    }
    const Rect view = scroll->viewport()->rect();
    const float low = view.min().y - UIAdpat::AdpTargetScale() * static_cast<float>(m_upHide);
    const float margin = UIAdpat::AdpTargetScale() * static_cast<float>(m_lowerHide);
    // The start of a very high message may be far above the view while its end is visible.
    auto isAbove = [=](const XChatRecycleData& message)
    { return message.pos.y * scale + offset > view.max().y + std::max(margin, message.size.y * scale); };
    // The position is the upper edge of a message, so its height does not matter on this side.
    auto isBelow = [=](const XChatRecycleData& message) { return message.pos.y * scale + offset < low; };
    auto isNear = [=](const XChatRecycleData& message) { return !isAbove(message) && !isBelow(message); };
    std::erase_if(m_shown,
                  [&](std::int32_t index)
                  {
                      XChatRecycleData& message = m_chatRecycleList.at(index);
                      // A message without a calculated position keeps its node, as its place is
                      // not known yet.
                      const bool leaves = message.isCalculatePos && !isNear(message);
                      if (leaves)
                          Hide(message);
                      return leaves;
                  });

    // Both limits are found by binary search, so a long history is not walked through at each
    // scroll step.
    auto first =
        std::partition_point(m_order.begin(), m_order.end(), [&](auto at) { return isAbove(at->second); });
    const auto end =
        std::partition_point(first, m_order.end(), [&](auto at) { return !isBelow(at->second); });
    std::vector<std::int32_t> coming;
    for (; first != end; ++first)
        if (const XChatRecycleData& message = (*first)->second;
            !message.node && message.isCalculatePos && isNear(message))
            coming.push_back((*first)->first);
    for (const std::int32_t index : coming) // scripts may change the list
        Show(index);
}

// Makes sure that a message has a node, then has scripts fill it. A message that already has one
// is just filled again, which is how a repeated insertion updates its text.
void XChatComponent::Show(std::int32_t insertIndex)
{
    auto found = m_chatRecycleList.find(insertIndex);
    if (found == m_chatRecycleList.end())
        return;
    XChatRecycleData& message = found->second;
    Ref<XChatNode> node = message.node;
    if (!node)
    {
        // Pooled by template, since a node is a copy of one and cannot serve another.
        node = TakeLiving(m_RecyclePool[message.templateIndex]);
        const bool isNew = !node;
        if (isNew)
            node = MakeNode(message.templateIndex);
        if (!node)
            return;
        // The node is entered before the events, so scripts find the message complete. They may
        // also remove it, which is why only `node` is used after them and not `message`.
        message.node = node;
        m_shown.push_back(insertIndex);
        node->Active(insertIndex, message.pos.y, message.size);
        if (isNew && m_OnCreateRenderer)
            m_OnCreateRenderer->Invoke(node);
    }
    if (m_OnUpdateRendererLua)
        m_OnUpdateRendererLua->Invoke(node->instanceID());
}

// Takes the node away but keeps position and size, so that the message can be shown again at its
// place. The caller has to remove the index from `m_shown`.
void XChatComponent::Hide(XChatRecycleData& message)
{
    Ref<XChatNode> node = std::exchange(message.node, nullptr);
    if (!node)
        return;
    node->Recycle();
    m_RecyclePool[node->templateIndex()].push_back(node);
}

Ref<XChatComponent::XChatNode> XChatComponent::MakeNode(std::int32_t templateIndex)
{
    SceneObject* original = FindTemplate(templateIndex);
    if (!original)
        return nullptr;
    SceneObject* object = MakeItem(original, content());
    object->transform()->SetAsFirstSibling();
    auto node = New<XChatNode>();
    node->SetData(templateIndex, *object, original);
    return node;
}

Vector2 XChatComponent::GetItemPositionByIndex(std::int32_t index) const
{
    float height = 0;
    // Counts the messages up to two before the index. With messages 1, 2 and 3 of height 40, index
    // 3 gives 40, the upper edge of message 2.
    for (const auto& [each, message] : m_chatRecycleList)
        if (each < index - 1)
            height += message.size.y;
    return {0, height};
}

void XChatComponent::ScrollToIndex(std::int32_t insertIndex, float smoothTime)
{
    // A new request replaces one that is still waiting. While messages are queued their heights
    // are unknown, so `CheckInsertOrder` repeats the call once the queue is empty.
    m_waitingScroll.reset();
    if (!m_insertOrder.empty())
        m_waitingScroll = {insertIndex, smoothTime};
    else if (XScrollRect* scroll = scrollRect())
        scroll->ScrollToPosition(GetItemPositionByIndex(insertIndex), smoothTime);
}

// Templates

SceneObject* XChatComponent::FindTemplate(std::int32_t index)
{
    HeldAsset<SceneObject>& known = m_templateObjDic[index];
    // Without `m_fontName`, templates are children of the content, such as "cell_tpl2" for index
    // 2. A template that was found is kept for later calls.
    if (!known && m_fontName.empty() && content())
        if (Transform* child = content()->Find("cell_tpl" + std::to_string(index)))
            known = child->sceneObject();
    return known;
}

/// Loads a template if necessary. True while it is loading.
bool XChatComponent::LoadTemplate(std::int32_t index)
{
    if (m_loaders.contains(index))
        return true;
    Ref<AssetInternalLoader> loader;
    // A `m_fontName` of "chat/cell" and index 2 give "chat/cell2.prefab".
    if (!m_fontName.empty())
        loader = AssetUtility::LoadAsset<SceneObject>(Format("{0}{1}.prefab", m_fontName, index));
    if (!loader)
    {
        XLogger::ERROR_Format("XChatComponent: there is no template {0}{1}", m_fontName, index);
        return false;
    }
    loader->onComplete.Add(this, &XChatComponent::TemplateLoaded);
    m_loaders[index] = loader;
    return true;
}

void XChatComponent::TemplateLoaded(AssetInternalLoader* loader)
{
    auto found =
        std::ranges::find_if(m_loaders, [loader](const auto& entry) { return entry.second == loader; });
    if (found == m_loaders.end())
        return;
    const std::int32_t index = found->first;
    // Has to happen before `CheckInsertOrder`, which inserts nothing while a loader is left.
    m_loaders.erase(found);
    m_templateObjDic[index] = HeldAsset<SceneObject>::Of(*loader);
    if (!m_templateObjDic[index])
        XLogger::ERROR_Format("XChatComponent: the messages of template {0} are lost. {1}", index,
                              loader->Error());
    CheckInsertOrder(index);
}

void XChatComponent::StopLoads()
{
    // A load that finishes later must not call back, as its messages have been discarded or the
    // component is gone.
    for (const auto& [index, loader] : std::exchange(m_loaders, {}))
        if (loader)
            loader->onComplete.Remove(this, &XChatComponent::TemplateLoaded);
}

// Clean-up

void XChatComponent::ClearAll()
{
    // Discards all messages, also the queued ones, but keeps the templates and returns the nodes
    // to the pool for the next messages.
    StopLoads();
    m_insertOrder.clear();
    m_waitingScroll.reset();
    for (auto& [index, message] : m_chatRecycleList)
        Hide(message);
    m_shown.clear();
    m_order.clear();
    m_chatRecycleList.clear();
    contentSizeY = 0;
}

void XChatComponent::ClearEvent()
{
    XView::ClearEvent();
    Drop(m_OnCreateRenderer);
    Drop(m_OnUpdateRendererLua);
    Drop(m_OnRecycleRendererLua);
    Drop(m_OnRemoveRendererLua);
}

void XChatComponent::OnDestroy()
{
    ClearEvent();
    // Moves the visible nodes to the pool, so the loop below destroys them together with the
    // unused ones. The templates are released after their copies.
    ClearAll();
    for (const auto& [index, nodes] : std::exchange(m_RecyclePool, {}))
        for (const Ref<XChatNode>& node : nodes)
            node->Destroy();
    m_templateObjDic.clear();
    XView::OnDestroy();
}

/*
 * Reveals a grid of items one after another, following them with the scroll view, and afterwards
 * keeps objects only for cells in view. PlayGiftAnim resets the state and starts a routine that
 * places the cell at m_next, waits and goes on; ShowGiftImmediately stops it and hands the
 * remaining cells to Update in portions. Both ways lead through Place, which records the cell's
 * position and has Show fill it from the pool or with a new copy. Scrolling later recycles and
 * shows cells from those records. Listeners may change the view during these steps, so state is
 * updated before they are called or looked up again afterwards.
 */
#include "client/gui/lists/XGiftView.h"

#include "client/gui/base/HideTemplate.h"
#include "client/gui/base/LimitItems.h"
#include "client/gui/base/MakeItem.h"
#include "client/gui/base/TakeLiving.h"
#include "client/gui/touch/XScrollRect.h"
#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"

using namespace XGUI;

REGISTER(GiftItemRenderer, VirtualList::ListItemRenderer)
{
    c.Field<&GiftItemRenderer::isAnimationStart>("isAnimationStart", Marks::ReadWrite);
}

REGISTER(XGiftView, TemplateView)
{
    c.Field<&XGiftView::m_Template>("m_Template", Marks::Content);
    c.Field<&XGiftView::m_TemplateAsset>("m_TemplateAsset", "templateAsset");
    c.Field<&XGiftView::m_DataCount>("m_DataCount", Marks::Content);
    c.Field<&XGiftView::m_TotalRow>("m_TotalRow", Marks::Content);
    c.Field<&XGiftView::waitCreateCount>("m_WaitCreateCount", "waitCreateCount");
    c.Field<&XGiftView::m_TweenSpeed>("m_TweenSpeed");
    c.Field<&XGiftView::m_StartScale>("m_StartScale");
    c.Field<&XGiftView::m_EndScale>("m_EndScale");
    c.Field<&XGiftView::m_FastCount>("m_FastCount");
    c.Field<&XGiftView::IsAnimationEnd>("IsAnimationEnd", Marks::ReadWrite);
    c.Field<&XGiftView::m_itemSize>("m_itemSize", Marks::Content);
    c.Field<&XGiftView::m_Size>("m_Size", Marks::Content);
    c.Field<&XGiftView::m_DelayTime>("m_DelayTime", Marks::Content);
    c.Field<&XGiftView::m_FastDelayTime>("m_FastDelayTime", Marks::Content);
    c.Field<&XGiftView::m_RecycleDeActive>("m_RecycleDeActive", Marks::Content);
    c.Field<&XGiftView::m_ScrollView>("m_ScrollView", Marks::Content);
    c.Property<&XGiftView::dataCount, &XGiftView::setDataCount>("dataCount");
    c.Property<&XGiftView::totalRow, &XGiftView::setTotalRow>("totalRow");
    c.Property<&XGiftView::Pause>("Pause");
    c.Property<&XGiftView::onCreateRenderer>("onCreateRenderer");
    c.Property<&XGiftView::onUpdateRenderer>("onUpdateRenderer");
    c.Property<&XGiftView::onRecycleRenderer>("onRecycleRenderer");
    c.Property<&XGiftView::onUpdateRendererLua>("onUpdateRendererLua");
    c.Property<&XGiftView::onRecycleRendererLua>("onRecycleRendererLua");
    c.Operation<&XGiftView::Update>("Update");
    c.Operation<&XGiftView::PlayGiftAnim>("PlayGiftAnim");
    c.Operation<&XGiftView::SetPause>("SetPause");
    c.Operation<&XGiftView::ShowGiftImmediately>("ShowGiftImmediately");
    c.Operation<&XGiftView::LoadTemplateAsset>("LoadTemplateAsset");
    c.Operation<&XGiftView::RecyclesAll>("RecyclesAll");
    c.Operation<&XGiftView::ClearAll>("ClearAll");
    c.Operation<&XGiftView::OnScrollValueChanged>("OnScrollValueChanged");
}

XGiftView::XGiftView()
{
    // The default asset; an empty name makes LoadTemplateAsset skip loading.
    m_TemplateAsset = "GUI_Good_Item.prefab";
}

void XGiftView::Start()
{
    if (!m_ScrollView)
        m_ScrollView = GetComponent<XScrollRect>();
    HideTemplate(m_Template);
    LimitItems(m_DataCount, *this);
    LoadTemplateAsset();
    // A request that came before the scroll view was known is carried out now. The mark is cleared
    // first, since PlayGiftAnim may set it again.
    if (std::exchange(b_IsStartPlayGiftAnim, false))
        PlayGiftAnim();
}

void XGiftView::LoadTemplateAsset()
{
    if (m_TemplateAsset.empty())
        return;
    // The routine must not place further cells while the template is being replaced.
    StopReveal();
    LoadTemplate();
    if (!loader)
        OnLoadComplete(); // the asset does not exist
}

void XGiftView::Change(std::int32_t& field, std::int32_t value)
{
    LimitItems(value, *this);
    // Cells are removed here only when no items or no columns remain. A running reveal reads the
    // new values with its next cell, while cells already placed keep their positions.
    if (std::exchange(field, value) != value && (m_DataCount <= 0 || m_TotalRow <= 0))
        RecycleCells();
}

void XGiftView::PlayGiftAnim()
{
    if (!isReady())
        return;
    if (!m_ScrollView || !m_ScrollView->content)
    {
        b_IsStartPlayGiftAnim = true;
        return;
    }
    b_IsStartPlayGiftAnim = false;
    IsAnimationEnd = false;
    // Set before the cells are recycled, because Recycle and the positions depend on it.
    isShowTween = m_TweenSpeed > 0;
    StopReveal();
    m_WaitCreateList.clear();
    RecycleCells();
    // With m_FastCount = 10, nine items use the normal delay and ten the fast one.
    delayTime = m_DataCount < m_FastCount ? m_DelayTime : m_FastDelayTime;
    m_ScrollView->ScrollToTop(0);
    if (m_ScrollView->onValueChanged)
    {
        // Replaying must not register the listener twice.
        m_ScrollView->onValueChanged->RemoveListener(this, &XGiftView::OnScrollValueChanged);
        m_ScrollView->onValueChanged->AddListener(this, &XGiftView::OnScrollValueChanged);
    }
    curScrollPos = m_ScrollView->content->anchoredPosition();
    m_next = 0;
    m_Pause = false;
    GoOn();
}

void XGiftView::GoOn()
{
    StopReveal();
    // The routine is kept even if the object is inactive, so that OnEnable sees an unfinished
    // reveal. It continues at m_next and doesn't start over.
    coroutine = Reveal();
    if (sceneObject()->activeInHierarchy())
        StartRoutine(coroutine);
}

void XGiftView::OnEnable()
{
    // The page may have been hidden since the request.
    if (coroutine && !IsAnimationEnd)
        GoOn();
}

Ref<Routine> XGiftView::Reveal()
{
    // A pause is checked once a frame and also holds back the end. The count is read anew each
    // time, so items added during the reveal are still shown.
    while (m_Pause || m_next < m_DataCount)
        if (m_Pause)
            co_await NextFrame();
        else
        {
            // m_next advances before listeners run, so a reveal restarted by one of them doesn't
            // repeat this cell.
            Place(m_next++);
            // The delay also follows the last cell, so the end is reported that much later.
            co_await Seconds(delayTime);
        }
    IsAnimationEnd = true;
}

void XGiftView::StopReveal()
{
    if (coroutine)
        coroutine->Stop();
    // Null tells OnEnable and ShowGiftImmediately that there is nothing to continue.
    coroutine = nullptr;
}

void XGiftView::SetPause(bool pause)
{
    if (!IsAnimationEnd)
        m_Pause = pause;
}

void XGiftView::ShowGiftImmediately()
{
    if (!coroutine || IsAnimationEnd)
        return;
    StopReveal();
    while (m_next < m_DataCount)
        m_WaitCreateList.push_back(m_next++);
    IsAnimationEnd = true;
}

void XGiftView::Update()
{
    // One cell more than waitCreateCount is placed per frame. With 2, six waiting cells take two
    // frames.
    for (std::int32_t i = 0; i <= waitCreateCount && !m_WaitCreateList.empty(); ++i)
    {
        const std::int32_t index = m_WaitCreateList.front();
        // Removed before Place, whose listeners may start a new reveal and clear the queue.
        m_WaitCreateList.pop_front();
        Place(index);
    }
}

void XGiftView::Place(std::int32_t index)
{
    if (!isReady() || index >= m_DataCount || !m_ScrollView || !m_ScrollView->content)
        return;
    // Has to come before PlaceOf, which reads the m_itemSize that this call may fill in.
    const Vector2 size = itemSize();
    // Before scrolling, since listeners may change the number of columns.
    const Vector2 place = PlaceOf(index);
    const Vector2 line(m_TotalRow - 1, index / m_TotalRow);
    // The content grows with the rows reached so far. Five columns, index 7, steps of (120, 140)
    // and items of 100 by 100 give (4 * 120 + 100, 1 * 140 + 100) = (580, 240).
    m_ScrollView->content->setSizeDelta(m_Size * line + size);
    m_ScrollView->ScrollToBottom(0.1f);

    // A cell that exists already keeps its position and its item.
    m_ListItems.try_emplace(index, Cell{place, nullptr});
    Ref<Item> item = Show(index);
    Ref<SceneObject> object = item ? item->gameObject() : nullptr;
    if (!object)
        return;
    if (isShowTween)
    {
        object->SetActive(false); // restarts animations that play on activation
        Tweens::Kill(object);
        object->SetActive(true);
        object->transform()->setLocalScale(m_StartScale);
        Tweens::Scale(*object->transform(), m_EndScale, m_TweenSpeed);
    }
    else
        object->transform()->setLocalScale(c_one);
    // Show has already raised this event, so a revealed cell gets it twice, the second time with
    // its scale set or its animation started.
    if (m_OnUpdateRendererLua)
        m_OnUpdateRendererLua->Invoke(item->instanceID());
}

Vector2 XGiftView::PlaceOf(std::int32_t index) const
{
    // m_TotalRow is the number of columns.
    const std::int32_t line = index / m_TotalRow, column = index % m_TotalRow,
                       rest = m_DataCount % m_TotalRow;
    const float width = m_Size.x * static_cast<float>(m_TotalRow);
    Vector2 place = m_Size * Vector2(column, -line);
    // Centres an incomplete last row. Seven items in five columns of width 120 leave two, so that
    // row starts at (600 - 240) / 2 = 180.
    if (rest != 0 && line == m_DataCount / m_TotalRow)
        place.x += (width - m_Size.x * static_cast<float>(rest)) / 2;
    else
        place.x += std::fmod(width / 2, 2.0f);
    // Growing items are scaled around their centre.
    return isShowTween ? place + m_itemSize * Vector2(0.5f, -0.5f) : place;
}

Vector2 XGiftView::itemSize()
{
    const RectTransform* rect = m_Template ? RectTransform::Of(m_Template->transform()) : nullptr;
    // A size that is already set wins. Otherwise the template's is read once and kept.
    if (rect && NearlyEqual(m_itemSize, Vector2(0)))
        m_itemSize = rect->sizeDelta();
    return m_itemSize;
}

Ref<XGiftView::Item> XGiftView::Show(std::int32_t index)
{
    // The cell has to exist, or `at` throws. The reference is used only before the events, since
    // listeners may erase the cell.
    Cell& cell = m_ListItems.at(index);
    Ref<Item> item = cell.item;
    bool isNew = false;
    if (!item)
    {
        item = TakeLiving(m_RecyclePool);
        isNew = !item;
        if (isNew)
            item = New<Item>();
        Ref<SceneObject> object = isNew ? MakeItem(m_Template, m_ScrollView->content) : item->gameObject();
        item->SetData(index, *object);
        cell.item = item;
    }
    if (!item->transform())
        return nullptr;
    item->gameObject()->setName("ItemRenderer" + std::to_string(index));
    // The pivot has to match PlaceOf: the centre for growing items, the upper left corner for
    // others.
    AnchorUpperLeft(*item->transform(), isShowTween ? Vector2(0.5f) : Vector2(0, 1));
    item->transform()->setLocalPosition({cell.place, 0});
    // The height of the item shown last serves as the row height in the visibility test.
    m_RenderHigt = item->transform()->size().y;
    if (isNew && m_OnCreateRenderer)
        m_OnCreateRenderer->Invoke(item);
    if (m_OnUpdateRenderer)
        m_OnUpdateRenderer->Invoke(item);
    if (m_OnUpdateRendererLua)
        m_OnUpdateRendererLua->Invoke(item->instanceID());
    // A listener may have cleared the view.
    auto now = m_ListItems.find(index);
    return now != m_ListItems.end() && now->second.item == item ? item : nullptr;
}

void XGiftView::OnScrollValueChanged(Vector2)
{
    if (m_DataCount <= 0 || m_ListItems.empty() || !m_ScrollView || !m_ScrollView->content)
        return;
    const Vector2 place = m_ScrollView->content->anchoredPosition();
    const bool down = place.y >= std::exchange(curScrollPos, place).y;
    const float viewHeight = m_ScrollView->viewport()->size().y;
    // Scripts may change the cells during the loop.
    const std::int32_t count = m_ListItems.rbegin()->first + 1;
    for (std::int32_t i = 0; i < count; ++i)
    {
        const std::int32_t index = down ? i : count - 1 - i;
        auto cell = m_ListItems.find(index);
        if (cell == m_ListItems.end())
            continue;
        // Adding half the height undoes the shift to the centre made by PlaceOf, so both modes
        // compare upper edges.
        const float top = cell->second.place.y + place.y + (isShowTween ? m_itemSize.y / 2 : 0);
        // Scrolled by 280 in a view 600 high with items of 100, a cell at -280 gives 0 and is
        // shown; one at -140 gives 140, which is above the limit of 99, and one at -980 gives
        // -700, which is below the view.
        const bool inView = top < m_RenderHigt - 1 && std::abs(top) < viewHeight;
        if (inView && !cell->second.item && m_Template)
            Show(index);
        else if (!inView && cell->second.item)
            Recycle(index);
    }
}

void XGiftView::Recycle(std::int32_t index)
{
    auto cell = m_ListItems.find(index);
    // Taken out of the cell before the events, so that a nested call finds nothing to recycle. The
    // cell keeps its position and can be shown again.
    Ref<Item> item = cell == m_ListItems.end() ? nullptr : std::exchange(cell->second.item, nullptr);
    if (!item)
        return;
    if (m_OnRecycleRenderer)
        m_OnRecycleRenderer->Invoke(item);
    if (m_OnRecycleRendererLua)
        m_OnRecycleRendererLua->Invoke(item->instanceID());
    Ref<SceneObject> object = item->gameObject();
    if (!object)
        return;
    Tweens::Kill(object);
    // A running animation may have stopped halfway, so the object gets its final scale before it
    // is reused.
    object->transform()->setLocalScale(isShowTween ? m_EndScale : c_one);
    if (m_RecycleDeActive)
        object->SetActive(false);
    else
        object->transform()->setLocalPosition({-999, -999, 0});
    m_RecyclePool.push_back(item);
}

void XGiftView::RecycleCells()
{
    while (!m_ListItems.empty())
    {
        // Starts from the first cell each time and erases by number, since recycle listeners may
        // change the map and invalidate an iterator.
        const std::int32_t index = m_ListItems.begin()->first;
        Recycle(index);
        m_ListItems.erase(index);
    }
}

void XGiftView::RecyclesAll()
{
    // The objects stay in the pool for reuse, unlike in ClearAll.
    StopReveal();
    RecycleCells();
}

void XGiftView::ClearAll()
{
    StopReveal();
    // Items in view join the pool without recycle events, and the second loop destroys them
    // together with the unused ones.
    for (const auto& [index, cell] : std::exchange(m_ListItems, {}))
        if (cell.item)
            m_RecyclePool.push_back(cell.item);
    for (const Ref<Item>& item : std::exchange(m_RecyclePool, {}))
    {
        Tweens::Kill(item->gameObject());
        item->Destroy();
    }
}

void XGiftView::OnDestroy()
{
    EndTemplate();
    ClearAll();
    Drop(m_OnCreateRenderer);
    Drop(m_OnUpdateRenderer);
    Drop(m_OnRecycleRenderer);
    Drop(m_OnUpdateRendererLua);
    Drop(m_OnRecycleRendererLua);
    EndSilently();
}

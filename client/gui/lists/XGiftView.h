#pragma once

#include "client/gui/lists/VirtualList.h"
#include "client/gui/views/TemplateView.h"

#include <deque>

namespace XGUI
{

/// Lets scripts store the state of an item's animation.
class GiftItemRenderer : public VirtualList::ListItemRenderer
{
    REGISTERED(GiftItemRenderer)

public:
    bool isAnimationStart = false;
};

/// Grid of rewards that appear one after another while the view follows them. The last row is centred. Scripts fill
/// an item when it is updated.
class XGiftView : public TemplateView
{
    REGISTERED(XGiftView)

public:
    XGiftView();

    std::int32_t waitCreateCount = 10; ///< number of items per frame, less one, for `ShowGiftImmediately`
    float m_TweenSpeed = -1; ///< duration in which an item grows, in seconds; 0 and below for no animation
    Vector3 m_StartScale{1};
    Vector3 m_EndScale{1};
    std::int32_t m_FastCount = 10; ///< from this number of items on they appear faster
    bool IsAnimationEnd = false;   ///< whether all items have appeared

    std::int32_t dataCount() const { return m_DataCount; }
    void setDataCount(std::int32_t count) { Change(m_DataCount, count); }
    /// Items per row.
    std::int32_t totalRow() const { return m_TotalRow; }
    void setTotalRow(std::int32_t count) { Change(m_TotalRow, count); }

    /// Shows all items again, starting with the first.
    void PlayGiftAnim();
    /// Pauses or continues the animation.
    void SetPause(bool pause);
    bool Pause() const { return m_Pause; }
    /// Shows all remaining items without delays.
    void ShowGiftImmediately();
    /// Loads the template, then shows all items.
    void LoadTemplateAsset();
    /// Removes all items. Their objects are reused.
    void RecyclesAll();
    void ClearAll() override;

    /// Raised with each new object, before its first update.
    VirtualList::ListEvent* onCreateRenderer() const { return m_OnCreateRenderer; }
    /// Raised with an item that scripts have to fill.
    VirtualList::ListEvent* onUpdateRenderer() const { return m_OnUpdateRenderer; }
    /// Raised with an item that has left the view.
    VirtualList::ListEvent* onRecycleRenderer() const { return m_OnRecycleRenderer; }
    VirtualList::ListEventLua* onUpdateRendererLua() const { return m_OnUpdateRendererLua; }
    VirtualList::ListEventLua* onRecycleRendererLua() const { return m_OnRecycleRendererLua; }

    void Start() override;
    void Update() override;
    virtual void OnScrollValueChanged(Vector2);
    void OnDestroy() override;

protected:
    void OnEnable() override;
    void OnLoadComplete() override { PlayGiftAnim(); }

private:
    using Item = VirtualList::ListItemRenderer;
    struct Cell
    {
        Vector2 place;
        Ref<Item> item; ///< null while out of view
    };

    void Change(std::int32_t& field, std::int32_t value);
    bool isReady() const { return m_DataCount > 0 && m_TotalRow > 0 && m_Template; }
    /// Continues with the items that have not appeared yet.
    void GoOn();
    Ref<Routine> Reveal();
    void StopReveal();
    /// Shows an item and scrolls to its row.
    void Place(std::int32_t index);
    Vector2 PlaceOf(std::int32_t index) const;
    Vector2 itemSize();
    /// Shows the item in its cell. Null when a listener has removed it.
    Ref<Item> Show(std::int32_t index);
    void Recycle(std::int32_t index);
    void RecycleCells();

    std::int32_t m_DataCount = 0;
    std::int32_t m_TotalRow = 0;
    Vector2 m_itemSize{0};     ///< by default the size of the template
    Vector2 m_Size{128, 100};  ///< distance between items
    float m_DelayTime = 0.12f; ///< between two items, in seconds
    float m_FastDelayTime = 0.08f;
    bool m_RecycleDeActive = false; ///< deactivates recycled objects instead of moving them out of view
    Ref<XScrollRect> m_ScrollView;

    std::map<std::int32_t, Cell> m_ListItems; ///< items that have appeared
    std::deque<Ref<Item>> m_RecyclePool;
    std::deque<std::int32_t> m_WaitCreateList; ///< items to show in the next frames
    Ref<Routine> coroutine;                    ///< shows the items one after another
    float delayTime = 0;
    bool isShowTween = false;
    std::int32_t m_next = 0; ///< first item that has not appeared yet
    float m_RenderHigt = 86; ///< height of the last item
    Vector2 curScrollPos{0};
    bool m_Pause = false;
    bool b_IsStartPlayGiftAnim = false; ///< requested before there was a scroll view

    Ref<VirtualList::ListEvent> m_OnCreateRenderer = New<VirtualList::ListEvent>();
    Ref<VirtualList::ListEvent> m_OnUpdateRenderer = New<VirtualList::ListEvent>();
    Ref<VirtualList::ListEvent> m_OnRecycleRenderer = New<VirtualList::ListEvent>();
    Ref<VirtualList::ListEventLua> m_OnUpdateRendererLua = New<VirtualList::ListEventLua>();
    Ref<VirtualList::ListEventLua> m_OnRecycleRendererLua = New<VirtualList::ListEventLua>();
};

} // namespace XGUI

#pragma once

#include "client/gui/lists/VirtualList.h"
#include "client/gui/views/TemplateView.h"

#include <deque>

namespace XGUI
{

/// For scripts that keep what they know of an item's movement with it.
class GiftItemRenderer : public VirtualList::ListItemRenderer
{
    REGISTERED(GiftItemRenderer)

public:
    bool isAnimationStart = false;
};

/// A grid of rewards that appear one after another while the view follows them. The last line is centred. Scripts
/// fill an item when it is updated.
class XGiftView : public TemplateView
{
    REGISTERED(XGiftView)

public:
    XGiftView();

    std::int32_t waitCreateCount = 10; ///< with `ShowGiftImmediately`, one more than this appear in a frame
    float m_TweenSpeed = -1;           ///< seconds in which an item grows; it does not unless above 0
    Vector3 m_StartScale{1};
    Vector3 m_EndScale{1};
    std::int32_t m_FastCount = 10; ///< from so many items on they follow more quickly
    bool IsAnimationEnd = false;   ///< none is waiting for its turn

    std::int32_t dataCount() const { return m_DataCount; }
    void setDataCount(std::int32_t count) { Change(m_DataCount, count); }
    /// Items in a line.
    std::int32_t totalRow() const { return m_TotalRow; }
    void setTotalRow(std::int32_t count) { Change(m_TotalRow, count); }

    /// Shows all items from the first one on.
    void PlayGiftAnim();
    void SetPause(bool pause);
    bool Pause() const { return m_Pause; }
    void ShowGiftImmediately();
    /// Loads the template by its name, then shows all items.
    void LoadTemplateAsset();
    /// Takes all items away and keeps their objects for the next ones.
    void RecyclesAll();
    void ClearAll();

    VirtualList::ListEvent* onCreateRenderer() const { return m_OnCreateRenderer; }
    VirtualList::ListEvent* onUpdateRenderer() const { return m_OnUpdateRenderer; }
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
        Ref<Item> item; ///< none while it is out of sight
    };

    void Change(std::int32_t& field, std::int32_t value);
    bool isReady() const { return m_DataCount > 0 && m_TotalRow > 0 && m_Template; }
    /// With those whose turn is still to come.
    void GoOn();
    Ref<Routine> Reveal();
    void StopReveal();
    /// The item appears, and the view moves on to its line.
    void Place(std::int32_t index);
    Vector2 PlaceOf(std::int32_t index) const;
    Vector2 itemSize();
    /// In its cell; none when a listener has taken it away again.
    Ref<Item> Show(std::int32_t index);
    void Recycle(std::int32_t index);
    void RecycleCells();

    std::int32_t m_DataCount = 0;
    std::int32_t m_TotalRow = 0;
    Vector2 m_itemSize{0};     ///< the template's unless set
    Vector2 m_Size{128, 100};  ///< from one item to the next
    float m_DelayTime = 0.12f; ///< seconds from one item to the next
    float m_FastDelayTime = 0.08f;
    bool m_RecycleDeActive = false; ///< switches recycled objects off rather than moving them out of sight
    Ref<XScrollRect> m_ScrollView;

    std::map<std::int32_t, Cell> m_ListItems; ///< all that have appeared
    std::deque<Ref<Item>> m_RecyclePool;
    std::deque<std::int32_t> m_WaitCreateList; ///< appear in the next frames
    Ref<Routine> coroutine;                    ///< makes them appear in turn
    float delayTime = 0;
    bool isShowTween = false;
    std::int32_t m_next = 0; ///< the first one that has not had its turn
    float m_RenderHigt = 86; ///< of the last item
    Vector2 curScrollPos{0};
    bool m_Pause = false;
    bool b_IsStartPlayGiftAnim = false; ///< asked for before there was a scroll view

    Ref<VirtualList::ListEvent> m_OnCreateRenderer = New<VirtualList::ListEvent>();
    Ref<VirtualList::ListEvent> m_OnUpdateRenderer = New<VirtualList::ListEvent>();
    Ref<VirtualList::ListEvent> m_OnRecycleRenderer = New<VirtualList::ListEvent>();
    Ref<VirtualList::ListEventLua> m_OnUpdateRendererLua = New<VirtualList::ListEventLua>();
    Ref<VirtualList::ListEventLua> m_OnRecycleRendererLua = New<VirtualList::ListEventLua>();
};

} // namespace XGUI

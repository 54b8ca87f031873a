#pragma once

#include "client/gui/views/ItemRenderer.h"
#include "client/gui/views/TemplateView.h"

class LayoutGroup;

namespace XGUI
{

class XScrollRect;

/// Shows any number of equal items, of which only those in view exist. The objects that leave the view serve the
/// items that enter it; new ones are made in the frame's step, a few at a time. Scripts fill an item when it is
/// updated.
///
/// For one item the events come in this order: created (a new object only), updated, recycled. Changing the list only
/// marks it; the next frame's step lays it out.
class VirtualList : public TemplateView
{
    REGISTERED(VirtualList)

public:
    enum class ListLayout : std::int32_t
    {
        Horizontal = 0,
        Vertical = 1,
        Grid = 2,
        Custom = 3 ///< all items exist; each stands in a slot of its own, or where a layout group puts it
    };
    enum class GridConstraint : std::int32_t
    {
        ColumnCount = 0,
        RowCount = 1
    };

    class ListItemRenderer : public ItemRenderer
    {
        REGISTERED(ListItemRenderer)

    public:
        Vector2 offset{0}; ///< from the content's upper left corner, downwards, when it was first asked for
        Vector3 recyclePos{0}; ///< where the object stood when it last left the list
        /// The object's child "Button", if it has one.
        RectTransform* moveRect() const { return m_MoveRect; }
        /// Activates the object too.
        void SetData(int index, SceneObject& object) override;

    private:
        Ref<RectTransform> m_MoveRect;
    };
    using Items = std::map<int, Ref<ListItemRenderer>>;
    using ListEvent = Event<ListItemRenderer*>;
    using ListEventLua = Event<int>; ///< with an item's instance id, for scripts

    Ref<XScrollRect> xScrollRect;      ///< the one on the same object unless set
    int waitCreateCount = 0;           ///< objects made in a frame; above 0 also the updates in a frame
    bool customNotRecalculate = false; ///< custom layout: the next scroll step only adds the missing items
    std::vector<Ref<SceneObject>> preCreateItemGameObject; ///< used up before new objects are made

    int dataCount() const { return m_DataCount; }
    void setDataCount(int count);
    ListLayout layout() const { return m_ListLayout; }
    void setLayout(ListLayout layout) { Change(m_ListLayout, layout); }
    float horizontalSpacing() const { return m_Spacing.x; }
    void setHorizontalSpacing(float spacing) { Change(m_Spacing.x, spacing); }
    float verticalSpacing() const { return m_Spacing.y; }
    void setVerticalSpacing(float spacing) { Change(m_Spacing.y, spacing); }
    SceneObject* itemTemplate() const { return m_Template; }
    /// Ends all items. New ones show once the list is laid out again.
    void setItemTemplate(Ref<SceneObject> object);

    Vector2 itemSize() const { return m_ItemSize; }
    int GridConstraintCount() const { return m_GridConstraintCount; }
    const Items& listItems() const { return m_ListItems; }
    /// Whether there are objects, shown or waiting to be used again.
    bool hadItems() const { return !m_ListItems.empty() || !m_RecyclePool.empty(); }
    Vector2 scrollOffset() const { return m_ScrollOffset; }
    RectTransform* content() const { return m_Content; }
    RectTransform* viewRect() const { return m_Viewport; }
    /// None for an item that has no object now.
    virtual ListItemRenderer* GetItemRenderer(int index) const;

    /// Lays the list out in the next frame's step, with an update of every item.
    void ForceRefresh() { m_Recalculate = true; }
    void LoadTemplateAsset() { LoadTemplate(); }
    /// Ends all objects without an event.
    void ClearAll();

    /// The content's position at which the item stands in the view's upper left corner.
    Vector2 GetItemPositionByIndex(int index) const;
    /// When the list is still to be laid out, or its template loads, it scrolls after that.
    void ScrollToIndex(int index, float smoothTime, bool center, float offsetX, float offsetY);
    /// Scrolls no further than it must.
    void ScrollToVisible(int index, float smoothTime);
    void StopScrollTween();
    Vector2 velocity() const;
    void setVelocity(Vector2 velocity);

    ListEvent* onCreateRenderer() const { return m_OnCreateRenderer; }
    ListEvent* onUpdateRenderer() const { return m_OnUpdateRenderer; }
    ListEvent* onRecycleRenderer() const { return m_OnRecycleRenderer; }
    ListEventLua* onUpdateRendererLua() const { return m_OnUpdateRendererLua; }
    ListEventLua* onRecycleRendererLua() const { return m_OnRecycleRendererLua; }
    /// With 0: a layout, or the making of objects, is done.
    ListEventLua* onUpdatePost() const { return m_OnUpdatePost; }
    /// All that had to wait for its frame is done. With the item that was updated last.
    ListEventLua* onDataUpdateComplete() const { return m_OnDataUpdateComplete; }

    void Start() override;
    void Update() override;
    virtual void OnScrollValueChanged(Vector2) { UpdateView(); }
    void ClearEvent() override;
    void OnDestroy() override;

protected:
    void OnCreate() override;
    void OnLoadComplete() override;

    /// The number of objects a frame for lists that have none of their own.
    virtual int commonCreateCount() const = 0;
    virtual Vector2 contentSize() const;
    /// Recycles what has left the view and shows what has entered it.
    virtual void UpdateView();
    virtual void LayOutCustom();
    /// Items have been placed by a row's or column's layout, or new ones have come.
    virtual void ShapeItems() {}

    int m_DataCount = 0;
    ListLayout m_ListLayout = ListLayout::Vertical;
    GridConstraint m_GridConstraint = GridConstraint::ColumnCount;
    int m_GridConstraintCount = 2;
    Vector2 m_ItemSize{0};
    Vector2 m_Spacing{0};
    Vector2 m_ScrollOffset{0}; ///< of the content in the view, y downwards
    Ref<RectTransform> m_Content;
    Ref<RectTransform> m_Viewport;
    Items m_ListItems; ///< those with an object that shows them

private:
    struct Range
    {
        int first, last;
    };
    struct ScrollRequest
    {
        int index;
        float time;
        bool onlyIntoView = false;
        bool center = false;
        Vector2 offset{0};
    };

    template <class T>
    void Change(T& field, T value)
    {
        if (std::exchange(field, value) != value)
            m_Recalculate = true;
    }

    // The frame's step.
    void Recalculate();
    void CreateWaiting();
    void UpdateWaiting();

    // Places.
    /// The scroll view with what it moves, or the list itself.
    void FindView();
    void SizeContent();
    /// For a move that begins before the new rows are laid out.
    void SizeWaiting();
    /// Now, or once the list is laid out: only then the place is known.
    void Scroll(const ScrollRequest& request);
    void ScrollWaiting();
    void ScrollNow(const ScrollRequest& request);
    /// The template is there, and the item too where items stand as they like.
    bool isPlaced(int index) const;
    int lineAxis() const; ///< along which lines follow one another
    int perLine() const;
    Vector2 viewSize() const;
    Vector2 OffsetOf(int index) const;
    bool IsInView(Vector2 offset) const;
    Range VisibleRange(int axis, int count) const;
    void LayOutLines();

    // Items.
    Ref<ListItemRenderer> MakeVisible(int index, Vector2 offset);
    Ref<ListItemRenderer> Reuse(int index, Vector2 offset);
    void Create(int index);
    SceneObject* MakeObject(Transform* parent);
    Transform* ParentOf(int index) const;
    /// For an object that has just come to an item.
    void Fit(ListItemRenderer& item, Vector2 offset);
    void Place(ListItemRenderer& item, Vector2 offset);
    void InvokeUpdateEvent(ListItemRenderer& item, bool addWait = true);
    void Recycle(int index);
    template <class F>
    void RecycleIf(F&& leaves);

    bool m_Recalculate =
        false;                ///< lay out in the next step; while set, each pass updates the items that stay
    bool m_IsLaidOut = false; ///< until it is, scrolling shows nothing
    std::optional<ScrollRequest> m_waitingScroll; ///< for the layout

    bool m_ControllChildSize = false;
    Vector2 m_CellSize{100};
    bool m_IsCacheItem = false;     ///< keeps what was made once
    bool m_RecycleDeActive = false; ///< switches recycled objects off rather than moving them out of sight
    bool m_AnchorsAutoChange = true;
    bool m_IsBatch = false; ///< leaves the content's layer alone
    std::vector<Ref<Transform>> m_CustomParents;
    Ref<LayoutGroup> m_ContentLayoutGroup;

    Items m_RecyclePool; ///< by the order in which they came
    std::vector<int> m_WaitCreateList;
    std::vector<int> m_WaitFrameUpdateIndexList;
    std::vector<int> m_Temp; ///< lent to one pass at a time, to save its memory

    Ref<ListEvent> m_OnCreateRenderer = New<ListEvent>();
    Ref<ListEvent> m_OnUpdateRenderer = New<ListEvent>();
    Ref<ListEvent> m_OnRecycleRenderer = New<ListEvent>();
    Ref<ListEventLua> m_OnUpdateRendererLua = New<ListEventLua>();
    Ref<ListEventLua> m_OnRecycleRendererLua = New<ListEventLua>();
    Ref<ListEventLua> m_OnUpdatePost = New<ListEventLua>();
    Ref<ListEventLua> m_OnDataUpdateComplete = New<ListEventLua>();
};

} // namespace XGUI

ENUMERATION(XGUI::VirtualList::ListLayout)
ENUMERATION(XGUI::VirtualList::GridConstraint)

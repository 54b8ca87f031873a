#pragma once

#include "client/gui/views/ItemRenderer.h"
#include "client/gui/views/TemplateView.h"

class LayoutGroup;

namespace XGUI
{

class XScrollRect;

/// List view for any number of items of equal size. Only items in view have an object; objects that leave the view
/// are reused. New ones are created a few per frame. Scripts fill an item when it is updated.
///
/// Events of an item, in order: created (new objects only), updated, recycled. Changes take effect in the next frame.
class VirtualList : public TemplateView
{
    REGISTERED(VirtualList)

public:
    enum class ListLayout : std::int32_t
    {
        Horizontal = 0,
        Vertical = 1,
        Grid = 2,
        Custom = 3 ///< every item has an object, in its own slot or placed by a layout group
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
        Vector2 offset{0};     ///< from the content's upper left corner, downwards, at the first update
        Vector3 recyclePos{0}; ///< position of the object when it was last recycled
        /// Child "Button" of the object; null without one.
        RectTransform* moveRect() const { return m_MoveRect; }
        /// Sets index and object, and activates the object.
        void SetData(int index, SceneObject& object) override;

    private:
        Ref<RectTransform> m_MoveRect;
    };
    using Items = std::map<int, Ref<ListItemRenderer>>;
    using ListEvent = Event<ListItemRenderer*>;
    using ListEventLua = Event<int /*instanceId*/>; ///< of an item, for scripts

    Ref<XScrollRect> xScrollRect; ///< by default the one on the same object
    /// Objects created per frame; above 0, items are also updated this many per frame.
    int waitCreateCount = 0;
    bool customNotRecalculate = false; ///< custom layout: whether the next refresh only adds missing items
    std::vector<Ref<SceneObject>> preCreateItemGameObject; ///< objects to use before new ones are created

    /// Number of items. Changes take effect in the next frame.
    int dataCount() const { return m_DataCount; }
    void setDataCount(int count);
    ListLayout layout() const { return m_ListLayout; }
    void setLayout(ListLayout layout) { Change(m_ListLayout, layout); }
    float horizontalSpacing() const { return m_Spacing.x; }
    void setHorizontalSpacing(float spacing) { Change(m_Spacing.x, spacing); }
    float verticalSpacing() const { return m_Spacing.y; }
    void setVerticalSpacing(float spacing) { Change(m_Spacing.y, spacing); }
    SceneObject* itemTemplate() const { return m_Template; }
    /// Object that is copied for each item; scripts hide it themselves. Setting another one destroys all items; call
    /// `ForceRefresh` afterwards.
    void setItemTemplate(Ref<SceneObject> object);

    /// Size of the template.
    Vector2 itemSize() const { return m_ItemSize; }
    int GridConstraintCount() const { return m_GridConstraintCount; }
    const Items& listItems() const { return m_ListItems; }
    /// Whether there are objects, in use or recycled.
    bool hadItems() const { return !m_ListItems.empty() || !m_RecyclePool.empty(); }
    Vector2 scrollOffset() const { return m_ScrollOffset; }
    RectTransform* content() const { return m_Content; }
    RectTransform* viewRect() const { return m_Viewport; }
    /// Null for an item without an object.
    virtual ListItemRenderer* GetItemRenderer(int index) const;
    /// Whether the next frames may bring an object for the item.
    bool awaitsItem(int index) const { return m_Recalculate || isQueued(index); }

    /// Updates all items in the next frame.
    void ForceRefresh()
    {
        m_Recalculate = true;
        ++m_requests;
    }
    /// Loads the template by its asset name, then updates the list.
    void LoadTemplateAsset() { LoadTemplate(); }
    /// Destroys all objects, without events.
    void ClearAll() override;

    /// Content position that shows the item in the upper left corner. 0 for an index out of range.
    Vector2 GetItemPositionByIndex(int index) const;
    /// Scrolls to an item: half the way in `smoothTime` seconds. Waits until the template is loaded and the items are
    /// laid out.
    void ScrollToIndex(int index, float smoothTime, bool center, float offsetX, float offsetY);
    /// Scrolls just far enough to show the item.
    void ScrollToVisible(int index, float smoothTime);
    /// Stops momentum, but not smooth scrolling.
    void StopScrollTween();
    Vector2 velocity() const;
    void setVelocity(Vector2 velocity);

    /// Raised with each new object, before its first update.
    ListEvent* onCreateRenderer() const { return m_OnCreateRenderer; }
    /// Raised with an item that scripts have to fill.
    ListEvent* onUpdateRenderer() const { return m_OnUpdateRenderer; }
    /// Raised with an item that has left the view.
    ListEvent* onRecycleRenderer() const { return m_OnRecycleRenderer; }
    /// Like `onUpdateRenderer`, with the instance id of the item.
    ListEventLua* onUpdateRendererLua() const { return m_OnUpdateRendererLua; }
    /// Like `onRecycleRenderer`, with the instance id of the item.
    ListEventLua* onRecycleRendererLua() const { return m_OnRecycleRendererLua; }
    /// Raised with 0 after a layout or the creation of objects.
    ListEventLua* onUpdatePost() const { return m_OnUpdatePost; }
    /// Raised with the last updated item when all items are up to date.
    ListEventLua* onDataUpdateComplete() const { return m_OnDataUpdateComplete; }

    void Start() override;
    void Update() override;
    virtual void OnScrollValueChanged(Vector2);
    void ClearEvent() override;
    void OnDestroy() override;

protected:
    void OnCreate() override;
    void OnLoadComplete() override;

    /// Number of objects created per frame by lists that do not set their own.
    virtual int commonCreateCount() const = 0;
    virtual Vector2 contentSize() const;
    /// Recycles items that left the view and shows those that entered it.
    virtual void UpdateView();
    virtual void LayOutCustom();
    /// Called after the items of a row or column were placed or added.
    virtual void ShapeItems() {}

    int m_DataCount = 0;
    ListLayout m_ListLayout = ListLayout::Vertical;
    GridConstraint m_GridConstraint = GridConstraint::ColumnCount;
    int m_GridConstraintCount = 2;
    Vector2 m_ItemSize{0};
    Vector2 m_Spacing{0};
    Vector2 m_ScrollOffset{0}; ///< position of the content in the view, y downwards
    Ref<RectTransform> m_Content;
    Ref<RectTransform> m_Viewport;
    Items m_ListItems; ///< items with an object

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
            ForceRefresh();
    }

    // Called each frame:
    void Recalculate();
    void CreateWaiting();
    void UpdateWaiting();

    // Layout:
    /// Finds the scroll view and its content, or uses the list itself.
    void FindView();
    void SizeContent();
    /// Sizes the content for a scroll that starts before the layout.
    void SizeWaiting();
    /// Scrolls now, or after the layout, which sets the positions.
    void Scroll(const ScrollRequest& request);
    void ScrollWaiting();
    void ScrollNow(const ScrollRequest& request);
    /// Whether the position of the item is known.
    bool isPlaced(int index) const;
    /// Whether its object is still to be created.
    bool isQueued(int index) const;
    int lineAxis() const; ///< axis along which rows follow one another
    int perLine() const;
    Vector2 viewSize() const;
    Vector2 OffsetOf(int index) const;
    bool IsInView(Vector2 offset) const;
    Range VisibleRange(int axis, int count) const;
    void LayOutLines();
    void UpdateCached();

    // Items:
    Ref<ListItemRenderer> MakeVisible(int index, Vector2 offset);
    Ref<ListItemRenderer> Reuse(int index, Vector2 offset);
    void Create(int index);
    SceneObject* MakeObject(Transform* parent);
    Transform* ParentOf(int index) const;
    /// Adjusts a new object to its item.
    void Fit(ListItemRenderer& item, Vector2 offset);
    void Place(ListItemRenderer& item, Vector2 offset);
    void InvokeUpdateEvent(ListItemRenderer& item, bool addWait = true);
    void Recycle(int index);
    template <class F>
    void RecycleIf(F&& leaves);

    /// Lay out in the next frame; while set, each pass updates the items that stay.
    bool m_Recalculate = false;
    int m_requests = 0;       ///< of refreshes, so that those made by listeners during a refresh count
    bool m_IsLaidOut = false; ///< scrolling has no effect before
    std::optional<ScrollRequest> m_waitingScroll; ///< until the layout

    bool m_ControllChildSize = false;
    Vector2 m_CellSize{100};
    bool m_IsCacheItem = false;     ///< keeps objects that were created once
    bool m_RecycleDeActive = false; ///< deactivates recycled objects instead of moving them out of view
    bool m_AnchorsAutoChange = true;
    bool m_IsBatch = false; ///< does not change the content's layer
    std::vector<Ref<Transform>> m_CustomParents;
    Ref<LayoutGroup> m_ContentLayoutGroup;

    Items m_RecyclePool; ///< oldest first
    std::vector<int> m_WaitCreateList;
    std::vector<int> m_WaitFrameUpdateIndexList;
    std::int64_t m_updateFrame = -1; ///< in which those were last updated
    int m_updated = 0;               ///< number of them in that frame
    std::vector<int> m_Temp;         ///< reused by each pass to avoid allocations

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

#pragma once

#include "client/gui/views/ItemRenderer.h"
#include "client/gui/views/XView.h"

class ContentSizeFitter;

namespace XGUI
{

class XScrollRect;

class FlexItemRenderer : public ItemRenderer
{
    REGISTERED(FlexItemRenderer)

public:
    Vector2 offset{0}; ///< position

    void SetPos(Vector2 place, int index);
    ContentSizeFitter* contentSizeFitter() const;
};

/// Measured row.
struct ItemRect
{
    Vector2 size{0};
    Vector2 pos{0};
    bool visible = false;
    int index = 0;
    Ref<FlexItemRenderer> render; ///< object of the row while it is in view

    REGISTERED_VALUE(ItemRect)
};

/// Column of rows with different heights. Scripts fill one object with each row in turn, and its size becomes the
/// size of the row. Only rows in view have their own object. Set the template, call `Init`, then `ForceRefresh` after
/// each change of the rows. Rows are placed at the content's right end, so the template's pivot should be (1, 1).
class XFlexView : public XView
{
    REGISTERED(XFlexView)

public:
    using FlexViewEvent = Event<FlexItemRenderer*>;
    using FlexViewLua = Event<int /*instanceId*/>;               ///< of a row's object
    using FlexViewLua2 = Event<int /*instanceId*/, int /*row*/>; ///< of the measured object

    Ref<SceneObject> m_Template; ///< copied for each row, and used to measure the rows
    int totalCount = 0;
    float rowSpace = 0; ///< space below every row, including the last

    /// Creates the object that measures the rows. Call it once, after setting the template.
    void Init();
    /// Measures all rows and updates them in the next frame.
    void ForceRefresh();
    /// Updates the visible rows in the next frame.
    void CalcRect() { m_Recalculate = true; }
    /// Scrolls to a row: half the way in `smoothTime` seconds.
    void ScrollToIndex(int index, float smoothTime, float offsetX, float offsetY);

    /// Raised with each new object, before its first update.
    FlexViewEvent* onCreateRenderer() const { return m_OnCreateRenderer; }
    FlexViewLua2* onRefreshRendererLua() const { return m_OnRefreshRendererLua; } ///< raised to measure a row
    /// Raised for a row that scripts have to fill.
    FlexViewLua* onUpdateRendererLua() const { return m_OnUpdateRendererLua; }
    /// Raised for a row that has left the view.
    FlexViewLua* onRecycleRendererLua() const { return m_OnRecycleRendererLua; }
    Event<>* onCompleteLua() const { return m_OnCompleteLua; } ///< for use by scripts
    void ClearEvent() override;

    void Update() override;
    void OnDestroy() override;

protected:
    void OnCreate() override;

private:
    void FollowScrollRect();
    void Scrolled(Vector2 position);
    /// Shows the rows in view, if that is due.
    void ShowRows();
    void ShowRow(std::size_t row);
    Ref<FlexItemRenderer> Take(std::size_t row);

    Ref<XScrollRect> scrollRect;
    std::vector<ItemRect> ItemRects;
    Ref<FlexItemRenderer> contentRenderer;        ///< measured object
    bool m_Recalculate = false;                   ///< update the visible rows
    int m_pass = 0;                               ///< id of the last refresh; listeners may start another one
    std::vector<Ref<FlexItemRenderer>> childPool; ///< unused objects, oldest first
    std::vector<Ref<FlexItemRenderer>> childAllPool; ///< all objects
    Vector2 curScrollPos{0};                         ///< at the last update of the visible rows

    Ref<FlexViewEvent> m_OnCreateRenderer = New<FlexViewEvent>();
    Ref<FlexViewLua2> m_OnRefreshRendererLua = New<FlexViewLua2>();
    Ref<FlexViewLua> m_OnUpdateRendererLua = New<FlexViewLua>();
    Ref<FlexViewLua> m_OnRecycleRendererLua = New<FlexViewLua>();
    Ref<Event<>> m_OnCompleteLua = New<Event<>>();
};

} // namespace XGUI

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
    Vector2 offset{0}; ///< where it stands

    void SetPos(Vector2 place, int index);
    ContentSizeFitter* contentSizeFitter() const;
};

/// A measured row.
struct ItemRect
{
    Vector2 size{0};
    Vector2 pos{0};
    bool visible = false;
    int index = 0;
    Ref<FlexItemRenderer> render; ///< shows the row while it is in view

    REGISTERED_VALUE(ItemRect)
};

/// A column of rows whose heights only the scripts know: they fill one object with each row in turn, and its size is
/// the row's. Only rows in view have an object of their own. Set the template, call `Init`, then `ForceRefresh`
/// whenever the rows change.
class XFlexView : public XView
{
    REGISTERED(XFlexView)

public:
    using FlexViewEvent = Event<FlexItemRenderer*>;
    using FlexViewLua = Event<int>;       ///< with a row object's instance id
    using FlexViewLua2 = Event<int, int>; ///< with the measuring object's instance id and the row

    Ref<SceneObject> m_Template; ///< copied for the rows, and itself the measuring object
    int totalCount = 0;
    float rowSpace = 0; ///< below every row, the last one included

    void Init();
    /// Measures all rows and shows them anew in the next frame.
    void ForceRefresh();
    /// Looks for the rows in view in the next frame.
    void CalcRect() { m_Recalculate = true; }
    void ScrollToIndex(int index, float smoothTime, float offsetX, float offsetY);

    FlexViewEvent* onCreateRenderer() const { return m_OnCreateRenderer; }
    FlexViewLua2* onRefreshRendererLua() const { return m_OnRefreshRendererLua; } ///< measure a row
    FlexViewLua* onUpdateRendererLua() const { return m_OnUpdateRendererLua; }
    FlexViewLua* onRecycleRendererLua() const { return m_OnRecycleRendererLua; }
    Event<>* onCompleteLua() const { return m_OnCompleteLua; } ///< for scripts' own use
    void ClearEvent() override;

    void Update() override;
    void OnDestroy() override;

protected:
    void OnCreate() override;

private:
    void FollowScrollRect();
    void Scrolled(Vector2 position);
    void ShowRow(std::size_t row);
    Ref<FlexItemRenderer> Take(std::size_t row);

    Ref<XScrollRect> scrollRect;
    std::vector<ItemRect> ItemRects;
    Ref<FlexItemRenderer> contentRenderer; ///< bound to the measuring object
    bool m_Recalculate = false;            ///< look for rows that come or leave
    int m_pass = 0; ///< measuring that a listener asks for takes the place of that under way
    std::vector<Ref<FlexItemRenderer>> childPool;    ///< idle ones, the oldest first
    std::vector<Ref<FlexItemRenderer>> childAllPool; ///< all that were ever made
    Vector2 curScrollPos{0};                         ///< of the content when rows were last looked for

    Ref<FlexViewEvent> m_OnCreateRenderer = New<FlexViewEvent>();
    Ref<FlexViewLua2> m_OnRefreshRendererLua = New<FlexViewLua2>();
    Ref<FlexViewLua> m_OnUpdateRendererLua = New<FlexViewLua>();
    Ref<FlexViewLua> m_OnRecycleRendererLua = New<FlexViewLua>();
    Ref<Event<>> m_OnCompleteLua = New<Event<>>();
};

} // namespace XGUI

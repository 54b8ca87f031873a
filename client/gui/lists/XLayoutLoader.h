#pragma once

#include "client/gui/views/XLoader.h"

class LayoutElement;

namespace XGUI
{

/// Shows any number of copies of its template at once. A layout group on the content places them, or a loader of a
/// kind of its own. Copies that are not needed any more wait out of sight, each for its old place in the order.
class XLayoutLoader : public XLoader
{
    REGISTERED(XLayoutLoader)

public:
    class LayoutItemRenderer : public ItemRenderer
    {
        REGISTERED(LayoutItemRenderer)

    public:
        /// Added when it is first asked for.
        LayoutElement* layoutElement();
        void Active();
        /// Out of sight and out of the layout, but not switched off.
        void Recycle();

    private:
        Ref<LayoutElement> m_LayoutElement;
    };
    using LayoutLoaderEvent = Event<LayoutItemRenderer*>;
    using LayoutEventLua = Event<int>; ///< with a copy's instance id

    Ref<RectTransform> content;    ///< parent of the copies; its own rectangle unless set
    bool isNextFrameCreate = true; ///< else each change acts at once
    Action<float, float> UpdateContentSize;

    int dataCount() const { return m_DataCount; }
    void setDataCount(int count);
    void ForceRefresh();
    /// Puts all copies aside until the next refresh.
    void Recycle();

    const std::vector<Ref<LayoutItemRenderer>>& listItems() const { return m_ListItems; }
    /// All that were ever put aside, by their place in the order.
    const std::map<int, Ref<LayoutItemRenderer>>& recyclePool() const { return m_RecyclePool; }

    LayoutLoaderEvent* onCreateRenderer() const { return m_OnCreateRenderer; }
    LayoutEventLua* onUpdateRendererLua() const { return m_OnUpdateRendererLua; }
    /// After each refresh that shows any copies.
    Event<>* onCompleteLua() const { return m_OnCompleteLua; }

    void StartLoad() override;
    void Update() override;
    void ClearEvent() override;
    void OnDestroy() override;

protected:
    void OnLoadComplete() override { ForceRefresh(); }
    virtual void RecalculateView();
    virtual void AdjustAnchors(LayoutItemRenderer&) {}
    virtual void ClearAll();

    std::vector<Ref<LayoutItemRenderer>> m_ListItems;

private:
    void CreateItemRenderer();
    Ref<LayoutItemRenderer> Obtain(int index);

    int m_DataCount = 0;
    bool m_Recalculate = false;
    std::map<int, Ref<LayoutItemRenderer>> m_RecyclePool;

    Ref<LayoutLoaderEvent> m_OnCreateRenderer = New<LayoutLoaderEvent>();
    Ref<LayoutEventLua> m_OnUpdateRendererLua = New<LayoutEventLua>();
    Ref<Event<>> m_OnCompleteLua = New<Event<>>();
};

} // namespace XGUI

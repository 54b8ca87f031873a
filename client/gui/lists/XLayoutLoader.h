#pragma once

#include "client/gui/views/XLoader.h"

class LayoutElement;

namespace XGUI
{

/// Shows any number of copies of its template. A layout group on the content places them, or a derived class. Unused
/// copies are hidden and reused for the same index.
class XLayoutLoader : public XLoader
{
    REGISTERED(XLayoutLoader)

public:
    class LayoutItemRenderer : public ItemRenderer
    {
        REGISTERED(LayoutItemRenderer)

    public:
        /// Created at the first use.
        LayoutElement* layoutElement();
        void Active();
        /// Hides it and removes it from the layout, without deactivating it.
        void Recycle();

    private:
        Ref<LayoutElement> m_LayoutElement;
    };
    using LayoutLoaderEvent = Event<LayoutItemRenderer*>;
    using LayoutEventLua = Event<int>; ///< with the instance id of a copy

    Ref<RectTransform> content;    ///< parent of the copies; by default its own rectangle
    bool isNextFrameCreate = true; ///< whether changes take effect in the next frame, otherwise at once
    Action<float /*width*/, float /*height*/> UpdateContentSize;

    /// Number of copies to show.
    int dataCount() const { return m_DataCount; }
    void setDataCount(int count);
    void ForceRefresh();
    /// Hides all copies until the next refresh, or until `dataCount` is set.
    void Recycle();

    const std::vector<Ref<LayoutItemRenderer>>& listItems() const { return m_ListItems; }
    /// All copies that were ever hidden, by index.
    const std::map<int, Ref<LayoutItemRenderer>>& recyclePool() const { return m_RecyclePool; }

    /// Raised with each new copy, before its first update.
    LayoutLoaderEvent* onCreateRenderer() const { return m_OnCreateRenderer; }
    /// Raised for a copy that scripts have to fill.
    LayoutEventLua* onUpdateRendererLua() const { return m_OnUpdateRendererLua; }
    /// Raised after each refresh that shows copies.
    Event<>* onCompleteLua() const { return m_OnCompleteLua; }

    void StartLoad() override;
    void Update() override;
    void ClearEvent() override;
    void OnDestroy() override;

protected:
    void OnLoadComplete() override { ForceRefresh(); }
    virtual void RecalculateView();
    virtual void AdjustAnchors(LayoutItemRenderer&) {}
    void ClearAll() override;

    std::vector<Ref<LayoutItemRenderer>> m_ListItems;

private:
    void CreateItemRenderer();
    Ref<LayoutItemRenderer> Obtain(int index);

    int m_DataCount = 0;
    bool m_Recalculate = false;
    bool m_isHidden = false; ///< by `Recycle`, so that the same number shows them again
    std::map<int, Ref<LayoutItemRenderer>> m_RecyclePool;

    Ref<LayoutLoaderEvent> m_OnCreateRenderer = New<LayoutLoaderEvent>();
    Ref<LayoutEventLua> m_OnUpdateRendererLua = New<LayoutEventLua>();
    Ref<Event<>> m_OnCompleteLua = New<Event<>>();
};

} // namespace XGUI

#pragma once

#include "client/gui/lists/VirtualList.h"

namespace XGUI
{

/// Places one copy of a template at each prepared position of the content. Copies are kept once created.
class XDepthView : public XView
{
    REGISTERED(XDepthView)

public:
    Ref<XScrollRect> xScrollRect; ///< by default the one on the same object
    std::int32_t dataCount = 0;

    RectTransform* content() const { return m_Content; }
    /// Children of the content whose names contain this text are positions for items.
    const std::string& templateParentName() const { return m_Template_ParentName; }
    const std::vector<Ref<RectTransform>>& templateParents() const { return m_TemplateParents; }
    const VirtualList::Items& listItems() const { return m_ListItems; }

    /// Creates missing items, then updates all.
    void ForceRefresh();
    /// Scrolls the item to the middle of the view.
    void ScrollToIndex(std::int32_t index, float smoothTime);
    Vector2 GetItemPositionByIndex(std::int32_t index) const;
    void ClearAll();

    /// Raised with each new item.
    VirtualList::ListEvent* onCreateRenderer() const { return m_OnCreateRenderer; }
    /// Raised for an item that scripts have to fill.
    VirtualList::ListEventLua* onUpdateRendererLua() const { return m_OnUpdateRendererLua; }
    void OnDestroy() override;

protected:
    void OnCreate() override;

private:
    void FindParts();

    bool m_hasParts = false;
    Ref<RectTransform> m_Content;
    Ref<SceneObject> m_Template;
    std::string m_Template_ParentName;
    std::vector<Ref<RectTransform>> m_TemplateParents;
    VirtualList::Items m_ListItems;
    int m_pass = 0; ///< id of the last refresh; listeners may start another one
    Ref<VirtualList::ListEvent> m_OnCreateRenderer = New<VirtualList::ListEvent>();
    Ref<VirtualList::ListEventLua> m_OnUpdateRendererLua = New<VirtualList::ListEventLua>();
};

} // namespace XGUI

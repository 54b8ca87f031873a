#pragma once

#include "client/gui/lists/VirtualList.h"

namespace XGUI
{

/// Puts one copy of a template into each of the places that the content has for them. All are made once and kept.
class XDepthView : public XView
{
    REGISTERED(XDepthView)

public:
    Ref<XScrollRect> xScrollRect; ///< the one on the same object unless set
    std::int32_t dataCount = 0;

    RectTransform* content() const { return m_Content; }
    /// Children of the content whose names contain this text are places for items.
    const std::string& templateParentName() const { return m_Template_ParentName; }
    const std::vector<Ref<RectTransform>>& templateParents() const { return m_TemplateParents; }
    const VirtualList::Items& listItems() const { return m_ListItems; }

    /// Makes the items that are missing, then lets scripts fill all.
    void ForceRefresh();
    /// To the middle of the view.
    void ScrollToIndex(std::int32_t index, float smoothTime);
    Vector2 GetItemPositionByIndex(std::int32_t index) const;
    void ClearAll();

    VirtualList::ListEvent* onCreateRenderer() const { return m_OnCreateRenderer; }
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
    int m_pass = 0; ///< a refresh that a listener asks for takes the place of the one under way
    Ref<VirtualList::ListEvent> m_OnCreateRenderer = New<VirtualList::ListEvent>();
    Ref<VirtualList::ListEventLua> m_OnUpdateRendererLua = New<VirtualList::ListEventLua>();
};

} // namespace XGUI

#pragma once

#include "client/gui/views/ItemRenderer.h"
#include "client/gui/views/XView.h"
#include "engine/tweening/Tween.h"

namespace XGUI
{

class XListView;

/// A column of tabs, one of which opens at a time: those below it slide down, and the list appears in between.
class XTabListView : public XView
{
    REGISTERED(XTabListView)

public:
    class XTabItemRenderer : public ItemRenderer
    {
        REGISTERED(XTabItemRenderer)

    public:
        /// Slides there from where it stands. A slide on its way ends without its call.
        void MoveAnim(Vector2 target, Action<> onComplete);
        void Place(Vector2 position);

    private:
        Ref<Tween> m_slide;
    };
    using TabItemEvent = Event<XTabItemRenderer*>;
    using TabItemEventLua = Event<int>; ///< with a tab's instance id
    using TabListEvent = Event<>;

    int totalCount = 0;     ///< counts when the tabs are made, at the first refresh
    int viewChildCount = 0; ///< the most rows of the list that show at once

    /// Makes the tabs in the next frame, or lets the scripts fill them anew.
    void ForceRefresh() { m_Recalculate = true; }
    void OpenExpanded(int index, float showCount);
    void CloseExpanded();

    TabItemEvent* onCreateRenderer() const { return m_OnCreateRenderer; }
    TabItemEventLua* onUpdateRendererLua() const { return m_OnUpdateRendererLua; }
    TabListEvent* onRefresh() const { return m_OnRefresh; } ///< the list stands below its tab

    void Start() override;
    void OnDestroy() override;

protected:
    void Update() override;

private:
    void MakeTabs();
    void FillTabs();
    void HideList();
    void Opened(int index);

    std::vector<Vector2> m_originPosList;   ///< where each tab rests
    std::vector<Vector2> m_listViewPosList; ///< where the list stands when its tab is open
    std::vector<Ref<XTabItemRenderer>> m_itemList;
    Ref<SceneObject> m_templateItem;
    Ref<RectTransform> m_listViewRect;
    Ref<XListView> m_childList;
    float listVSpaceing = 0;
    Vector2 m_orginSizeData{0}; ///< the list's size at first
    bool m_Recalculate = false;
    std::optional<std::pair<int, float>> m_toOpen; ///< tab and rows, until there are tabs
    bool m_HasRefresh = true;                      ///< the open tab's list is in its place

    Ref<TabItemEvent> m_OnCreateRenderer = New<TabItemEvent>();
    Ref<TabItemEventLua> m_OnUpdateRendererLua = New<TabItemEventLua>();
    Ref<TabListEvent> m_OnRefresh = New<TabListEvent>();
};

} // namespace XGUI

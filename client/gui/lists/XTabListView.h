#pragma once

#include "client/gui/views/ItemRenderer.h"
#include "client/gui/views/XView.h"
#include "engine/tweening/Tween.h"

namespace XGUI
{

class XListView;

/// Column of tabs. The tabs below the open one slide down to make space for a list.
class XTabListView : public XView
{
    REGISTERED(XTabListView)

public:
    class XTabItemRenderer : public ItemRenderer
    {
        REGISTERED(XTabItemRenderer)

    public:
        /// Slides to a position. Replaces the current slide, whose callback is not called.
        void MoveAnim(Vector2 target, Action<> onComplete);
        void Place(Vector2 position);

    private:
        Ref<Tween> m_slide;
    };
    using TabItemEvent = Event<XTabItemRenderer*>;
    using TabItemEventLua = Event<int>; ///< with the instance id of a tab
    using TabListEvent = Event<>;

    int totalCount = 0;     ///< number of tabs; only used by the first refresh
    int viewChildCount = 0; ///< maximum number of list rows that are visible at once

    /// Creates the tabs in the next frame; afterwards, updates them.
    void ForceRefresh() { m_Recalculate = true; }
    /// Opens a tab and closes the others. `showCount` is the number of list rows to make space for.
    void OpenExpanded(int index, float showCount);
    /// Closes the open tab.
    void CloseExpanded();

    TabItemEvent* onCreateRenderer() const { return m_OnCreateRenderer; }
    /// Raised for a tab that scripts have to fill.
    TabItemEventLua* onUpdateRendererLua() const { return m_OnUpdateRendererLua; }
    /// Raised when the list has its position below its tab.
    TabListEvent* onRefresh() const { return m_OnRefresh; }

    void Start() override;
    void OnDestroy() override;

protected:
    void Update() override;

private:
    void MakeTabs();
    void FillTabs();
    void HideList();
    void Opened(int index);

    std::vector<Vector2> m_originPosList;   ///< positions of the tabs while closed
    std::vector<Vector2> m_listViewPosList; ///< position of the list for each open tab
    std::vector<Ref<XTabItemRenderer>> m_itemList;
    Ref<SceneObject> m_templateItem;
    Ref<RectTransform> m_listViewRect;
    Ref<XListView> m_childList;
    float listVSpaceing = 0;
    Vector2 m_orginSizeData{0}; ///< initial size of the list
    bool m_Recalculate = false;
    std::optional<std::pair<int, float>> m_toOpen; ///< tab and number of rows, until the tabs exist
    bool m_HasRefresh = true;                      ///< whether the list has its position

    Ref<TabItemEvent> m_OnCreateRenderer = New<TabItemEvent>();
    Ref<TabItemEventLua> m_OnUpdateRendererLua = New<TabItemEventLua>();
    Ref<TabListEvent> m_OnRefresh = New<TabListEvent>();
};

} // namespace XGUI

#pragma once

#include "client/gui/lists/TreeItem.h"
#include "client/gui/views/XView.h"

#include <deque>
#include <set>

namespace XGUI
{

class XScrollRect;

/// What rows of one depth are copies of.
class ListTreeObj : public Counted
{
    REGISTERED(ListTreeObj)

public:
    explicit ListTreeObj(SceneObject* object = nullptr, Vector2 after = Vector2(0))
        : m_template(object)
        , gap(after)
    {
    }
    Vector2 size();

    Ref<SceneObject> m_template;
    Vector2 m_size{0}; ///< taken from the template unless set
    Vector2 gap{0};    ///< after each row
};

/// A tree of rows that open when they are selected. Scripts describe it as JSON; each node has a key made of its
/// indexes, such as "0_2_1" for the second child of the third child of the first row. Only open rows in view have
/// an object.
///
/// All changes are requests. The frame's step carries them out in a fixed order, so that some take a few frames.
class XListTreeView : public XView
{
    REGISTERED(XListTreeView)

public:
    enum class Layout : std::int32_t
    {
        Horizontal = 0,
        Vertical = 1
    };

    std::vector<Ref<ListTreeObj>> templates; ///< by depth; the last one serves all deeper rows
    Ref<XScrollRect> m_scrollRect;
    Ref<RectTransform> m_content;
    Ref<RectTransform> m_viewPort;
    bool m_needEffect = false;      ///< rows of the first depth slide into place
    bool m_autoSelectFirst = false; ///< a click that selects a row selects its first leaf too
    bool m_scrollToSelect = false;
    bool m_forceScroll = false;     ///< scrolls to rows that are in view already, too
    bool m_AutoScrollCenter = true; ///< to the middle of the view rather than its upper edge

    // With the row's object, by its id; `onShowItem` with the row's key.

    Action<std::int32_t> onItemClick;
    Action<std::int32_t, bool> onItemSelected;
    Action<> onItemPlayTween; ///< the rows have new places
    Action<std::string> onShowItem;
    Action<std::int32_t> onCircleItem; ///< the object has left its row

    /// The same text again lets the scripts fill the shown rows anew.
    void SetData(const std::string& json);
    /// None for an unknown key.
    TreeItem* GetTreeItem(const std::string& key) const;
    /// Selects the row with all that are above it.
    void SetSeleIndex(const std::string& key);
    void CancelSelected();
    /// Clicks on rows of this depth do not select them any more, whatever the flag says.
    void LayerNotClick(std::int32_t layer, bool flag);
    void ForceCountLayer() { validDraw = true; }
    void OnScrollToItem(const std::string& key);
    void ScrollToTop(float time);
    void ScrollToBottom(float time);
    void ClearItems() {} ///< some scripts call it

    void Start() override;
    void ClearEvent() override;
    void OnDestroy() override;

protected:
    void OnCreate() override;
    void Update() override;

private:
    Vector2 viewSize() const;
    ListTreeObj* GetTemplate(std::int32_t layer);
    void Scrolled(Vector2 place);

    // The tree and what is selected in it.
    using Rows = std::unordered_map<std::string, Ref<TreeItem>>;
    void ReadTree();
    void AnalysisTree(TreeItemInfo& info, TreeItem* parent, Rows& old);
    static void CheckSelectIndex(TreeItem& row);
    void OnClick(TreeItem* row);
    void OnSelected(TreeItem& row, bool force);
    void ForceSelect(const std::string& key);
    void ForceSelectAbove(const std::string& key);
    void Deselect(TreeItem& row);
    void CloseBelow(TreeItem& row);
    void CancelAll();
    void TellSelected(const TreeItem& row) const;

    // Rows in their places.
    void CountAbsoluteCoordinates();
    void PlaceRows();
    void OnVisualization();
    void HideRows();
    void ShowRows();
    bool IsInView(const TreeItem& row) const;
    /// Ties the view to the middle of what it stands in, as large as it is.
    void AnchorMiddle();
    void ShowRow(TreeItem& row, bool isScrolling);
    SceneObject* TakeObject(std::int32_t layer);
    void PushObject(TreeItem& row);
    void OutSideOperation();
    void ScrollToRow(const TreeItem& row);

    Layout layout = Layout::Vertical;
    float m_top = 0, m_botton = 0, m_right = 0, m_left = 0;

    std::string m_treeJson; ///< the text last given
    Ref<TreeItemInfo> m_treeData;
    Rows m_totalItem;
    std::vector<Ref<TreeItem>> m_rows;  ///< all but the root, in the order of display
    std::vector<Ref<TreeItem>> m_open;  ///< those that have a place, as last counted
    std::vector<Ref<TreeItem>> m_shown; ///< those with an object
    std::unordered_map<std::int32_t, std::string> m_layerSelectMap; ///< by depth
    std::set<std::int32_t> layerNotClickMap;
    std::map<std::int32_t, std::deque<Ref<SceneObject>>> loops; ///< idle objects by depth

    // Requests.
    bool validDatas = false;  ///< read the text
    bool validUpdate = false; ///< let scripts fill the shown rows anew
    bool vaildCancelSelect = false;
    bool validView = false; ///< look for rows that come or leave
    bool validDraw = false; ///< the same, and count the places anew
    bool m_hasNew = false;  ///< rows have come into view
    std::string valid_seleIndex_step1;
    std::string valid_seleIndex_step2;
    std::string m_vaild_scrollToItm;
    std::string m_shownSelected; ///< a selected row that has just been shown, to scroll to while it still is
    bool vaild_scrollTop = false;
    bool vaild_scrollBotton = false;
    float smoothTime = 0;

    bool m_isAnchored = false;
    Vector2 total_size{0};
    float olddelateY = 100;  ///< the scroll view's place when it last moved
    bool m_upwards = true;   ///< it moved towards the top
    bool scrollDrag = false; ///< it moved fast
};

} // namespace XGUI

ENUMERATION(XGUI::XListTreeView::Layout)

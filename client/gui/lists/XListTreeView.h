#pragma once

#include "client/gui/lists/TreeItem.h"
#include "client/gui/views/XView.h"

#include <deque>
#include <set>

namespace XGUI
{

class XScrollRect;

/// Template and size of the rows of one level.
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
    Vector2 m_size{0}; ///< by default the size of the template
    Vector2 gap{0};    ///< distance to the next row
};

/// Tree of rows that open when they are selected. Scripts describe it as JSON. Nodes have keys of their indices:
/// "0_2_1" is the second child of the third child of the first row. Only rows in view have an object.
///
/// Changes are carried out in the following frames, in a fixed order.
class XListTreeView : public XView
{
    REGISTERED(XListTreeView)

public:
    enum class Layout : std::int32_t
    {
        Horizontal = 0,
        Vertical = 1
    };

    std::vector<Ref<ListTreeObj>> templates; ///< by level; the last one is used for all deeper rows
    Ref<XScrollRect> m_scrollRect;
    Ref<RectTransform> m_content;
    Ref<RectTransform> m_viewPort;
    bool m_needEffect = false;      ///< whether rows of the first level slide into place
    bool m_autoSelectFirst = false; ///< whether a click on a row also selects its first leaf
    bool m_scrollToSelect = false;  ///< whether it scrolls to rows when they are selected
    bool m_forceScroll = false;     ///< whether `OnScrollToItem` also scrolls to rows that are in view
    bool m_AutoScrollCenter = true; ///< scrolls rows to the middle of the view, otherwise to its top

    // Except for `onShowItem`, the arguments are ids of the rows' objects.

    Action<std::int32_t /*index*/> onItemClick; ///< called when a row is clicked
    Action<std::int32_t /*index*/, bool /*isSelected*/>
        onItemSelected;                          ///< called with true when a row is selected, otherwise false
    Action<> onItemPlayTween;                    ///< called when rows get new positions
    Action<std::string /*key*/> onShowItem;      ///< called with the key of a row that scripts have to fill
    Action<std::int32_t /*index*/> onCircleItem; ///< called when the object of a row is recycled

    /// Sets the tree. The same text again updates the visible rows.
    void SetData(const std::string& json);
    /// Null for an unknown key.
    TreeItem* GetTreeItem(const std::string& key) const;
    /// Selects a row and all rows above it in the hierarchy.
    void SetSeleIndex(const std::string& key);
    /// Deselects all rows.
    void CancelSelected();
    /// Stops clicks from selecting rows of a level, whatever the flag is.
    void LayerNotClick(std::int32_t layer, bool flag);
    void ForceCountLayer() { validDraw = true; }
    /// Scrolls to a row, by its key.
    void OnScrollToItem(const std::string& key);
    void ScrollToTop(float time);
    void ScrollToBottom(float time);
    void ClearItems() {} ///< does nothing; some scripts call it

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

    // Tree and selection:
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

    // Layout and visible rows:
    void CountAbsoluteCoordinates();
    void PlaceRows();
    void OnVisualization();
    void HideRows();
    void ShowRows();
    bool IsInView(const TreeItem& row) const;
    /// Anchors the view in the middle of its parent and keeps its size.
    void AnchorMiddle();
    void ShowRow(TreeItem& row, bool isScrolling);
    SceneObject* TakeObject(std::int32_t layer);
    void PushObject(TreeItem& row);
    void OutSideOperation();
    void ScrollToRow(const TreeItem& row);

    Layout layout = Layout::Vertical;
    float m_top = 0, m_botton = 0, m_right = 0, m_left = 0;

    std::string m_treeJson; ///< last text
    Ref<TreeItemInfo> m_treeData;
    Rows m_totalItem;
    std::vector<Ref<TreeItem>> m_rows;  ///< all except the root, in the order of display
    std::vector<Ref<TreeItem>> m_open;  ///< rows that are part of the list, from the last layout
    std::vector<Ref<TreeItem>> m_shown; ///< rows with an object
    std::unordered_map<std::int32_t, std::string> m_layerSelectMap; ///< by level
    std::set<std::int32_t> layerNotClickMap;
    std::map<std::int32_t, std::deque<Ref<SceneObject>>> loops; ///< unused objects by level

    // Requests:
    bool validDatas = false;  ///< read the text
    bool validUpdate = false; ///< update the visible rows
    bool vaildCancelSelect = false;
    bool validView = false; ///< look for rows that enter or leave the view
    bool validDraw = false; ///< like `validView`, after a new layout
    bool m_hasNew = false;  ///< rows have entered the view
    std::string valid_seleIndex_step1;
    std::string valid_seleIndex_step2;
    std::string m_vaild_scrollToItm;
    std::string m_shownSelected; ///< selected row that was just shown, as a scroll target
    bool vaild_scrollTop = false;
    bool vaild_scrollBotton = false;
    float smoothTime = 0;

    bool m_isAnchored = false;
    Vector2 total_size{0};
    float olddelateY = 100;  ///< last position of the scroll view
    bool m_upwards = true;   ///< last direction of scrolling
    bool scrollDrag = false; ///< whether it scrolled fast
};

} // namespace XGUI

ENUMERATION(XGUI::XListTreeView::Layout)

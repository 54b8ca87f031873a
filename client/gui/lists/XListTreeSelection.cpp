// Nodes of a tree list and their selection.

#include "client/core/XLogger.h"
#include "client/gui/lists/XListTreeView.h"
#include "engine/io/Json.h"
#include "engine/io/OrThrow.h"

#include <nlohmann/json.hpp>

using namespace XGUI;

// Turns the text given to the tree list into rows and keeps their selection. Reading walks the
// parsed nodes depth first, gives each a key made of its indices and takes over the row that had
// this key before, so open and selected states survive new data. Selection is stored twice: as a
// flag on the row, and as indices in its parent or, for a choice shared by a whole level, as a key
// by layer. Clicks and forced selections both pass through one method, which opens or closes the
// rows below, informs scripts and asks for a new layout.
static constexpr const char* c_topKey = "topTree";

void XListTreeView::ReadTree()
{
    if (!m_treeData)
        m_treeData = New<TreeItemInfo>();
    try
    {
        // Parsed into a copy, so that invalid text changes nothing.
        auto read = New<TreeItemInfo>(*m_treeData);
        read->Read(OrThrow(ParseJson(m_treeJson)));
        *m_treeData = *read;
    }
    catch (const std::exception& error)
    {
        // The row lists have not been touched yet, so the previous tree stays on display.
        return XLogger::ERROR_Format("XListTreeView: the tree's text cannot be read: {0}", error.what());
    }
    m_rows.clear();
    m_treeData->key = c_topKey;
    Rows old = std::exchange(m_totalItem, {});
    AnalysisTree(*m_treeData, nullptr, old);
    // Must follow the rebuild, as it looks the keys up among the new rows.
    std::erase_if(m_layerSelectMap, [this](const auto& entry) { return !GetTreeItem(entry.second); });
    for (const auto& [key, row] : old)
    {
        PushObject(*row);
        row->isOpen = row->beSelected = false; // scripts may still hold it
    }
}

/// Creates the rows. `old` contains those of the last tree; reused ones are removed from it.
void XListTreeView::AnalysisTree(TreeItemInfo& info, TreeItem* parent, Rows& old)
{
    // A known key keeps its row and with it the open state and selection. The first level gets
    // keys such as "0", without the root's key; the third child of "0" is "0_2". The root's layer
    // has to be below 2, because the test for new rows would otherwise use its null parent.
    Ref<TreeItem> row;
    if (auto known = old.extract(info.key))
        row = known.mapped();
    else
    {
        row = New<TreeItem>();
        // New children of a selected row are shown like their siblings.
        row->isOpen = info.layer < 2 || parent->beSelected;
        if (ListTreeObj* copied = parent ? GetTemplate(info.layer) : nullptr)
        {
            row->defaultSize = copied->size();
            row->gap = copied->gap;
        }
    }
    if (parent)
        m_rows.push_back(row);
    // The row was just added, so this is its position in display order, counted from 1; the root
    // gets 0.
    info.count = static_cast<std::int32_t>(m_rows.size());
    info.parent_item = parent;
    row->needRefresh = row->visible;
    row->setInfo(&info);
    CheckSelectIndex(*row);
    m_totalItem[info.key] = row;
    for (std::size_t i = 0; i < info.list.size(); ++i)
    {
        TreeItemInfo& child = *info.list[i];
        child.index = static_cast<std::int32_t>(i);
        child.layer = info.layer + 1;
        child.parent = &info;
        child.key = (parent ? info.key + "_" : "") + std::to_string(i);
        AnalysisTree(child, row, old);
    }
}

/// Removes selected children that no longer exist.
void XListTreeView::CheckSelectIndex(TreeItem& row)
{
    // Works on indices only. With three children and `multiple`, {1, 4} becomes {1}. Several
    // indices left from a multiple choice are all dropped once the parent allows a single one,
    // since none of them takes precedence.
    const auto count = static_cast<std::int32_t>(row.m_info->list.size());
    if (row.m_info->multiple || row.selectIndex.size() == 1)
        std::erase_if(row.selectIndex, [count](std::int32_t index) { return index >= count; });
    else
        row.selectIndex.clear();
}

void XListTreeView::OnClick(TreeItem* clicked)
{
    // Holds the row while scripts run in the callback, which may change the tree. Its info is
    // therefore tested only afterwards. A blocked level still reports the click but selects
    // nothing.
    Ref<TreeItem> row(clicked);
    if (!row || !row->gameObject)
        return;
    onItemClick.Raise(row->gameObject->id());
    if (!row->info() || !row->enableSelect() || layerNotClickMap.contains(row->info()->layer))
        return;
    OnSelected(*row, false);
    if (!m_autoSelectFirst || !row->beSelected)
        return;
    // Only a request: the leaf and the rows above it are selected in a later frame.
    const TreeItemInfo* leaf = row->GetLastFirstInfo();
    if (const TreeItem* last = leaf ? GetTreeItem(leaf->key) : nullptr; last && !last->beSelected)
        SetSeleIndex(leaf->key);
}

/// Selects the row, or deselects it if it is selected and that is allowed.
void XListTreeView::OnSelected(TreeItem& row, bool force)
{
    // The rules come from the parent's info, so the root, which has no parent, can't be selected.
    // With `force` a selected row stays as it is, whereas a click deselects it unless
    // `notclickCancel` is set.
    Ref<TreeItemInfo> info = row.info();
    Ref<TreeItem> parent = info ? info->parent_item.get() : nullptr;
    if (!parent || !parent->info())
        return;
    const TreeItemInfo& rules = *parent->info();
    const bool select = !row.beSelected;
    if (!select && (rules.notclickCancel || force))
        return;
    std::vector<std::int32_t>& chosen = parent->selectIndex;
    if (rules.layerSele)
    {
        // One choice for the whole level, whichever parent the rows belong to. The parent's
        // `selectIndex` is not used here.
        std::string& shared = m_layerSelectMap[info->layer];
        if (Ref<TreeItem> before = GetTreeItem(shared); select && before)
            Deselect(*before);
        shared = select ? info->key : "";
    }
    else if (rules.multiple)
    {
        // Erased first in both cases, so an index is never listed twice.
        std::erase(chosen, info->index);
        if (select)
            chosen.push_back(info->index);
    }
    else
    {
        // With {0} chosen, selecting row 2 deselects row 0 and leaves {2}; clicking row 2 again
        // leaves the list empty. The list is emptied before scripts hear of the deselected
        // siblings.
        const std::vector<std::int32_t> before = std::exchange(chosen, {});
        for (std::int32_t index : before)
            if (select && index < static_cast<std::int32_t>(rules.list.size()))
                if (Ref<TreeItem> sibling = GetTreeItem(rules.list[index]->key))
                    Deselect(*sibling);
        if (select)
            chosen = {info->index};
    }
    row.setIsSelected(select);
    if (select)
        for (const Ref<TreeItemInfo>& child : info->list)
        {
            if (TreeItem* below = GetTreeItem(child->key))
                below->isOpen = true;
        }
    else
        CloseBelow(row);
    TellSelected(row);
    if (m_scrollToSelect && select)
        OnScrollToItem(info->key);
    validDraw = true;
}

void XListTreeView::Deselect(TreeItem& row)
{
    // The level map can still name a row that was deselected by other means, as CloseBelow and
    // CancelAll don't change it. Such a row is not reported again.
    if (!row.beSelected)
        return;
    row.setIsSelected(false);
    CloseBelow(row);
    TellSelected(row);
}

void XListTreeView::CloseBelow(TreeItem& row)
{
    // Goes down through all levels, so a branch that is opened again starts without old choices.
    // Scripts are not notified of the rows below, only of the one that the caller reports.
    row.selectIndex.clear();
    for (const Ref<TreeItemInfo>& child : row.info()->list)
        if (TreeItem* below = GetTreeItem(child->key))
        {
            below->isOpen = false;
            below->setIsSelected(false);
            CloseBelow(*below);
        }
}

/// Rows without an object have no id; scripts are notified when they are shown.
void XListTreeView::TellSelected(const TreeItem& row) const
{
    if (row.gameObject)
        onItemSelected.Raise(row.gameObject->id(), row.beSelected);
}

void XListTreeView::ForceSelectAbove(const std::string& key)
{
    Ref<TreeItem> row = GetTreeItem(key);
    if (!row)
        return;
    // For "0_2_1" this selects "0_2", then "0", and stops at the root, whose layer is 0. The row
    // itself is left as a request for later.
    row->isOpen = true;
    for (Ref<TreeItem> above = row->info()->parent_item.get(); above && above->info()->layer > 0;
         above = above->info()->parent_item.get())
        OnSelected(*above, true);
    valid_seleIndex_step2 = key;
    validDraw = true;
}

void XListTreeView::ForceSelect(const std::string& key)
{
    Ref<TreeItem> row = GetTreeItem(key);
    if (!row)
        return;
    OnSelected(*row, true);
    // OnSelected returns before its own scroll request if the row is already selected, so it is
    // made here too.
    if (m_scrollToSelect)
        OnScrollToItem(key);
}

void XListTreeView::CancelAll()
{
    // The root is not in `m_rows` and needs its own reset.
    if (TreeItem* root = GetTreeItem(c_topKey))
        root->selectIndex.clear();
    for (const Ref<TreeItem>& row : m_rows)
    {
        row->selectIndex.clear();
        row->setIsSelected(false);
        // Leaves just the first level open. Every row with an object is reported as deselected,
        // whether it was selected or not.
        row->isOpen = row->info()->layer < 2;
        TellSelected(*row);
    }
}

#pragma once

#include "engine/objects/Class.h"

#include <nlohmann/json_fwd.hpp>

namespace XGUI
{

class TreeItem;

/// A node of the tree that scripts describe: a row's label, its children, and how these are selected.
class TreeItemInfo : public Counted
{
    REGISTERED(TreeItemInfo)

public:
    std::string title;
    bool multiple = false;       ///< any number of its children can be selected
    bool layerSele = false;      ///< its children share one selection with all others of their depth
    bool notclickCancel = false; ///< a selected child stays so when it is clicked
    std::vector<Ref<TreeItemInfo>> list;

    // Its place in the tree, as the tree list numbers it.

    std::string key;
    std::int32_t index = 0; ///< among its siblings
    std::int32_t count = 0; ///< in the order of display, from 1
    std::int32_t layer = 0; ///< depth; the children of the root have 1
    Weak<TreeItemInfo> parent;
    Weak<TreeItem> parent_item;

    /// Takes over what the JSON object has; the children become new nodes.
    void Read(const nlohmann::json& from, int depth = 0);
};

} // namespace XGUI

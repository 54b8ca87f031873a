#pragma once

#include "engine/objects/Class.h"

#include <nlohmann/json_fwd.hpp>

namespace XGUI
{

class TreeItem;

/// Node of the tree that scripts describe: label, children, and how they are selected.
class TreeItemInfo : public Counted
{
    REGISTERED(TreeItemInfo)

public:
    std::string title;
    bool multiple = false;       ///< whether several of its children can be selected
    bool layerSele = false;      ///< whether its children share one selection with all others of their level
    bool notclickCancel = false; ///< whether a click keeps a selected child selected
    std::vector<Ref<TreeItemInfo>> list;

    // Set by the tree list:

    std::string key;
    std::int32_t index = 0; ///< among its siblings
    std::int32_t count = 0; ///< position in the list, starting at 1
    std::int32_t layer = 0; ///< depth; children of the root have 1
    Weak<TreeItemInfo> parent;
    Weak<TreeItem> parent_item;

    /// Reads a JSON object. The children become new nodes.
    void Read(const nlohmann::json& from, int depth = 0);
};

} // namespace XGUI

#pragma once

#include "client/gui/controls/XHotSpot.h"

namespace XGUI
{

/// One level of the paths to the dots. Scripts set the leaves; any other node is active while one of its
/// children is. Nodes live as long as the program.
class XHotSpot::HotSpotNode : public Counted
{
    REGISTERED(HotSpotNode)

public:
    using Badges = std::vector<Ref<XHotSpot>>;

    HotSpotNode(std::string_view path, HotSpotNode* above);

    std::string nodeName; ///< the whole path down to here
    bool active = false;
    std::int32_t depth; ///< from 1
    Weak<HotSpotNode> parent;
    std::vector<Ref<HotSpotNode>> childs;

    /// Only of a leaf.
    void SetActive(bool v);
    std::int32_t GetActiveChildCount() const;
    bool IsLeafNode() const { return childs.empty(); }
    /// Their whole paths.
    std::vector<std::string> GetActiveChildNodeName() const;
    std::string ToString() const;

    /// The only badge. Once a second one has come, all are in the list.
    XHotSpot* target() const;
    const Badges& targets() const;
    void Bind(XHotSpot& badge);
    void Unbind(XHotSpot& badge);

private:
    /// Shows the state on the node's badges and carries it up to the root.
    void SetActiveInternal(bool v);
    bool IsBound(const XHotSpot* badge) const;

    Badges m_badges;
    bool m_hasList = false;
};

} // namespace XGUI

#pragma once

#include "client/gui/controls/XHotSpot.h"

namespace XGUI
{

/// Node in the tree of notification dots. Scripts set the leaves; other nodes are active while one of their children
/// is. Nodes live as long as the program.
class XHotSpot::HotSpotNode : public Counted
{
    REGISTERED(HotSpotNode)

public:
    using Badges = std::vector<Ref<XHotSpot>>;

    HotSpotNode(std::string_view path, HotSpotNode* above);

    std::string nodeName; ///< full path
    bool active = false;
    std::int32_t depth; ///< starting at 1
    Weak<HotSpotNode> parent;
    std::vector<Ref<HotSpotNode>> childs;

    /// Sets the state of a leaf; other nodes ignore it.
    void SetActive(bool v);
    std::int32_t GetActiveChildCount() const;
    bool IsLeafNode() const { return childs.empty(); }
    /// Full paths of the active children.
    std::vector<std::string> GetActiveChildNodeName() const;
    std::string ToString() const;

    /// First badge; `targets` is only filled from the second one on.
    XHotSpot* target() const;
    const Badges& targets() const;
    void Bind(XHotSpot& badge);
    void Unbind(XHotSpot& badge);

private:
    /// Sets the state, shows it on the badges and updates the parents.
    void SetActiveInternal(bool v);
    bool IsBound(const XHotSpot* badge) const;

    Badges m_badges;
    bool m_hasList = false;
};

} // namespace XGUI

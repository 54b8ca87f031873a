/*
 * Keeps the on and off state of a tree of notification dots and shows it on the badges bound to
 * each node. A change enters at a leaf through SetActive and climbs to the root through
 * SetActiveInternal, each parent taking its state from its active children. Bind and Unbind decide
 * which badges a node notifies.
 */
#include "client/gui/controls/HotSpotNode.h"

#include "engine/io/Text.h"
#include "engine/objects/Register.h"

using namespace XGUI;

namespace
{
/// Null when there is no list, which scripts check.
template <class T>
Ref<Shared<std::vector<T>>> ListOrNone(const std::vector<T>& list)
{
    return list.empty() ? nullptr : New<Shared<std::vector<T>>>(list);
}
} // namespace

REGISTER(XHotSpot::HotSpotNode, Counted)
{
    using Node = XHotSpot::HotSpotNode;
    c.Field<&Node::active>("active");
    // Nodes never move.
    c.Field<&Node::nodeName>("nodeName", Marks::Read);
    c.Field<&Node::depth>("depth", Marks::Read);
    c.Field<&Node::parent>("parent", Marks::Read);
    // Scripts get a copy of the list, so changing it does not change the tree.
    c.Property<[](Node& node) { return ListOrNone(node.childs); }>("childs");
    c.Property<&Node::target>("target");
    c.Property<[](Node& node) { return ListOrNone(node.targets()); }>("targets");
    c.Operation<&Node::SetActive>("SetActive");
    c.Operation<&Node::SetActiveInternal>("SetActiveInternal");
    c.Operation<&Node::GetActiveChildCount>("GetActiveChildCount");
    c.Operation<&Node::IsLeafNode>("IsLeafNode");
    c.Operation<&Node::GetActiveChildNodeName>("GetActiveChildNodeName");
    c.Operation<&Node::ToString>("ToString");
}

XHotSpot::HotSpotNode::HotSpotNode(std::string_view path, HotSpotNode* above)
    : nodeName(path)
    , depth(above ? above->depth + 1 : 1)
    , parent(above)
{
}

// Only a real change of a leaf gets through, so setting the same state twice does not redraw the
// badges.
void XHotSpot::HotSpotNode::SetActive(bool v)
{
    if (active != v && IsLeafNode())
        SetActiveInternal(v);
}

void XHotSpot::HotSpotNode::SetActiveInternal(bool v)
{
    // Set before the badges are shown and before the parent counts its active children, as both
    // need the new state.
    active = v;
    // Listeners may bind and unbind badges.
    for (const Ref<XHotSpot>& badge : Badges(m_badges))
        if (badge && IsBound(badge))
            badge->Show(*this);
    // The parent is updated even if its state stays the same: with two active children, switching
    // one off leaves a count of 1, and the parent shows itself as active again. The climb ends at
    // the root, which has no parent.
    if (parent)
        parent->SetActiveInternal(parent->GetActiveChildCount() > 0);
}

std::int32_t XHotSpot::HotSpotNode::GetActiveChildCount() const
{
    return static_cast<std::int32_t>(
        std::count_if(childs.begin(), childs.end(), [](const auto& child) { return child->active; }));
}

std::vector<std::string> XHotSpot::HotSpotNode::GetActiveChildNodeName() const
{
    std::vector<std::string> names;
    for (const Ref<HotSpotNode>& child : childs)
        if (child->active)
            names.push_back(child->nodeName);
    return names;
}

std::string XHotSpot::HotSpotNode::ToString() const
{
    std::string text = Format("hotName[{0}]  target:[{1}]  child:[{2}]  {3}\n", nodeName, m_badges.size(),
                              childs.size(), active ? "√" : "");
    // Each level indents by its depth times 8: children of a node at depth 1 get 8 spaces, their
    // own children 16. The line break comes from the child's text.
    for (const Ref<HotSpotNode>& child : childs)
        text += std::string(static_cast<std::size_t>(depth) * 8, ' ') + Format("|_ {0}", child->ToString());
    return text;
}

XHotSpot* XHotSpot::HotSpotNode::target() const
{
    // Once two badges have been bound at the same time, m_hasList stays true, so this remains null
    // even when only one is left.
    return m_hasList || m_badges.empty() ? nullptr : m_badges.front().get();
}

const XHotSpot::HotSpotNode::Badges& XHotSpot::HotSpotNode::targets() const
{
    // Static, because the caller gets a reference that must outlive the call.
    static const Badges s_none;
    return m_hasList ? m_badges : s_none;
}

void XHotSpot::HotSpotNode::Bind(XHotSpot& badge)
{
    // Badges that were never active are not notified.
    std::erase_if(m_badges, [](const Ref<XHotSpot>& bound) { return !bound; });
    // A badge is held once, so binding it again does not make it show twice.
    if (IsBound(&badge))
        return;
    m_badges.emplace_back(&badge);
    // Counted after dead badges were removed, so a badge that replaces a destroyed one is still
    // the single target.
    m_hasList = m_hasList || m_badges.size() > 1;
}

void XHotSpot::HotSpotNode::Unbind(XHotSpot& badge)
{
    std::erase(m_badges, &badge);
}

bool XHotSpot::HotSpotNode::IsBound(const XHotSpot* badge) const
{
    return std::find(m_badges.begin(), m_badges.end(), badge) != m_badges.end();
}

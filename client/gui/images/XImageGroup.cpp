/*
 * Keeps a list of nodes and hands each of them the group's suffix when it changes. Nodes join
 * through RegisterGroup, and setNameSuffix stores the suffix before ChangeImageSuffix reads it.
 */
#include "client/gui/images/XImageGroup.h"

#include "client/gui/images/XImageNode.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

using namespace XGUI;

REGISTER(XImageGroup, Component)
{
    c.Field<&XImageGroup::m_nameSuffix>("m_nameSuffix", Marks::Content);
    c.Field<&XImageGroup::m_Objects>("m_Objects", Marks::Content);
    c.Property<&XImageGroup::nameSuffix, &XImageGroup::setNameSuffix>("nameSuffix");
    c.Operation<&XImageGroup::RegisterGroup>("RegisterGroup");
    c.Operation<&XImageGroup::ContainNode>("ContainNode");
    c.Operation<&XImageGroup::ChangeImageSuffix>("ChangeImageSuffix");
}

void XImageGroup::setNameSuffix(const std::string& suffix)
{
    // To load the variants of an unchanged suffix again, call ChangeImageSuffix directly.
    if (suffix == m_nameSuffix)
        return;
    m_nameSuffix = suffix;
    ChangeImageSuffix();
}

void XImageGroup::RegisterGroup(XImageNode& node)
{
    if (!ContainNode(node))
        m_Objects.m_EngineObjects.push_back({node.name(), node.sceneObject(), &node});
}

bool XImageGroup::ContainNode(const XImageNode& node)
{
    // Nodes are compared by address, so two with the same name can both join. The member is not
    // const because node() may store the node it finds.
    return std::ranges::any_of(m_Objects.m_EngineObjects,
                               [&](auto& member) { return member.node() == &node; });
}

// Walks a copy, since adding to the list during the loop could move its elements and invalidate
// the iterators. Members added meanwhile are not visited in this round.
void XImageGroup::ChangeImageSuffix()
{
    // An image that shows its sprite at once may notify a script, which may add members.
    for (auto member : XImageGroupStructure(m_Objects).m_EngineObjects)
        if (XImageNode* node = member.node())
            node->ShowVariant(m_nameSuffix);
}

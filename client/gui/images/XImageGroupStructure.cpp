/*
 * Registers the members of an image group and finds the node of a member that has only its image
 * as target.
 */
#include "client/gui/images/XImageGroupStructure.h"

#include "client/gui/images/XImageNode.h"
#include "engine/objects/Register.h"

REGISTER(XImageGroupStructure::EngineObject)
{
    using EngineObject = XImageGroupStructure::EngineObject;
    c.Field<&EngineObject::m_Name>("m_Name", Marks::Content);
    c.Property<&EngineObject::name>("name");
    c.Field<&EngineObject::m_Target>("m_Target", "target");
    c.Field<&EngineObject::m_Node>("m_Node", Marks::Content);
    c.Property<&EngineObject::node, &EngineObject::setNode>("node");
}

REGISTER(XImageGroupStructure)
{
    c.Field<&XImageGroupStructure::m_EngineObjects>("m_EngineObjects", "engineObjects");
}

// A node that is already set wins. Otherwise an XImage as target is searched for one, and a node
// found is kept for later calls.
XGUI::XImageNode* XImageGroupStructure::EngineObject::node()
{
    if (auto* image = dynamic_cast<XGUI::XImage*>(m_Target.get()); image && !m_Node)
        m_Node = image->GetComponent<XGUI::XImageNode>();
    return m_Node;
}

#pragma once

#include "engine/objects/Object.h"

namespace XGUI
{
class XImageNode;
}

/// Member of an image group.
struct XImageGroupStructure
{
    struct EngineObject
    {
        std::string m_Name;
        Ref<Object> m_Target; ///< image, or scene object of a node
        Ref<XGUI::XImageNode> m_Node;

        const std::string& name() const { return m_Name; }
        /// The target's node, if it has one.
        XGUI::XImageNode* node();
        void setNode(Ref<XGUI::XImageNode> node) { m_Node = std::move(node); }

        REGISTERED_VALUE(EngineObject)
    };

    std::vector<EngineObject> m_EngineObjects;

    REGISTERED_VALUE(XImageGroupStructure)
};

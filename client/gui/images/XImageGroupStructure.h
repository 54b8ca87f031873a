#pragma once

#include "engine/objects/Object.h"

namespace XGUI
{
class XImageNode;
}

/// The members of an image group.
struct XImageGroupStructure
{
    struct EngineObject
    {
        std::string m_Name;
        Ref<Object> m_Target; ///< an image, or a node's scene object
        Ref<XGUI::XImageNode> m_Node;

        const std::string& name() const { return m_Name; }
        /// When only an image is known, the node beside it.
        XGUI::XImageNode* node();
        void setNode(Ref<XGUI::XImageNode> node) { m_Node = std::move(node); }

        REGISTERED_VALUE(EngineObject)
    };

    std::vector<EngineObject> m_EngineObjects;

    REGISTERED_VALUE(XImageGroupStructure)
};

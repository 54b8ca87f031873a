/*
 * Copies the world position and rotation of a node to its object every late frame, after finding
 * the node by name if none was given.
 */
#include "client/story/stage/XSFollowTransform.h"

#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

REGISTER(XSFollowTransform, Component)
{
    using F = XSFollowTransform;
    c.Field<&F::m_TargetObject>("m_TargetObject");
    c.Field<&F::m_TargetNodeNameObject>("m_TargetNodeNameObject");
    c.Field<&F::m_NodeName>("m_NodeName");
    c.Unused({"m_CacheTransform", "m_isFristFrame"});
}

void XSFollowTransform::LateUpdate()
{
    // The exchange allows a single search, so a node that appears later is not found. The
    // searching frame moves nothing.
    if (!std::exchange(m_isFristFrame, true) && !m_TargetNodeNameObject)
    {
        if (m_TargetObject && !m_NodeName.empty())
            m_TargetObject->sceneObject()->ForEachInChildren<Transform>(
                false,
                [this](Transform& node)
                {
                    // The first node of that name wins; later matches are passed over.
                    if (!m_TargetNodeNameObject && node.name() == m_NodeName)
                        m_TargetNodeNameObject = &node;
                });
        return;
    }
    if (!m_TargetNodeNameObject)
        return;
    transform()->setPosition(m_TargetNodeNameObject->position());
    transform()->setRotation(m_TargetNodeNameObject->rotation());
}

#pragma once

#include "engine/objects/Transform.h"

/// Keeps its object where a node of another one is.
class XSFollowTransform : public Component
{
    REGISTERED(XSFollowTransform)

public:
    Ref<Transform> m_TargetObject;         ///< the node is looked for below it, once
    Ref<Transform> m_TargetNodeNameObject; ///< the node, if it is known
    std::string m_NodeName;

protected:
    void LateUpdate() override;

private:
    bool m_isFristFrame = false; ///< has been
};

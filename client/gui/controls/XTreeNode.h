#pragma once

#include "engine/objects/Component.h"

namespace XGUI
{

class XButton;
class XImage;
class XTextMesh;

/// Styles a button in a tree as a branch or as a leaf.
class XTreeNode : public Component
{
    REGISTERED(XTreeNode)

public:
    /// Shows it as a branch if it has children.
    void ChangeState(bool hasChild);

protected:
    void OnCreate() override
    {
        if (!m_hasState) // scripts may have set it while the list was hidden
            ChangeState(false);
    }

private:
    bool m_hasState = false;
    Ref<XButton> m_XButton;
    // For branches:
    Ref<XImage> m_Normal;
    Ref<XImage> m_NormalSelect;
    Ref<XTextMesh> m_NormalLabel;
    // For leaves:
    Ref<XImage> m_ChildNormal;
    Ref<XImage> m_ChildNormalSelect;
    Ref<XTextMesh> m_ChildLabel;
};

} // namespace XGUI

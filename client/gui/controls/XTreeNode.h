#pragma once

#include "engine/objects/Component.h"

namespace XGUI
{

class XButton;
class XImage;
class XTextMesh;

/// Dresses a button of a tree as a branch or as a leaf.
class XTreeNode : public Component
{
    REGISTERED(XTreeNode)

public:
    /// A node with a child is a branch.
    void ChangeState(bool hasChild);

protected:
    void OnCreate() override { ChangeState(false); }

private:
    Ref<XButton> m_XButton;
    // As a branch.
    Ref<XImage> m_Normal;
    Ref<XImage> m_NormalSelect;
    Ref<XTextMesh> m_NormalLabel;
    // As a leaf.
    Ref<XImage> m_ChildNormal;
    Ref<XImage> m_ChildNormalSelect;
    Ref<XTextMesh> m_ChildLabel;
};

} // namespace XGUI

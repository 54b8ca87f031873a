/*
 * Switches a tree button between two sets of images and labels, one for branches and one for
 * leaves. ChangeState shows one set, hides the other and points the button to the selected image
 * and label of the shown set.
 */
#include "client/gui/controls/XTreeNode.h"

#include "client/core/EngineExtension.h"
#include "client/gui/controls/XButton.h"
#include "client/gui/images/XImage.h"
#include "client/gui/texts/XTextMesh.h"
#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XTreeNode, Component)
{
    c.Field<&XTreeNode::m_XButton>("m_XButton", Marks::Content);
    c.Field<&XTreeNode::m_Normal>("m_Normal", Marks::Content);
    c.Field<&XTreeNode::m_NormalSelect>("m_NormalSelect", Marks::Content);
    c.Field<&XTreeNode::m_NormalLabel>("m_NormalLabel", Marks::Content);
    c.Field<&XTreeNode::m_ChildNormal>("m_ChildNormal", Marks::Content);
    c.Field<&XTreeNode::m_ChildNormalSelect>("m_ChildNormalSelect", Marks::Content);
    c.Field<&XTreeNode::m_ChildLabel>("m_ChildLabel", Marks::Content);
    c.Operation<&XTreeNode::ChangeState>("ChangeState");
}

void XTreeNode::ChangeState(bool hasChild)
{
    if (!m_XButton)
        return;
    // Set only once there is a button, so a call without one doesn't keep OnCreate from applying
    // the leaf style.
    m_hasState = true;
    EngineExtension::SetActive(m_Normal, hasChild);
    EngineExtension::SetActive(m_NormalSelect, hasChild);
    EngineExtension::SetActive(m_ChildNormal, !hasChild);
    EngineExtension::SetActive(m_ChildNormalSelect, !hasChild);
    if (const Ref<XImage>& selected = hasChild ? m_NormalSelect : m_ChildNormalSelect)
        m_XButton->setSelectedGraphic(selected);
    if (const Ref<XTextMesh>& unused = hasChild ? m_ChildLabel : m_NormalLabel)
        unused->setText("");
    // Without a leaf label the button keeps the label it has, even as a branch.
    if (m_ChildLabel)
        m_XButton->m_LabelTextMesh = hasChild ? m_NormalLabel : m_ChildLabel;
}

/*
 * Toggles between a folded and an unfolded state at each click of the button on its object.
 * OnClick flips m_Hide, and Refresh brings the screen in line with it, by tweens or at once.
 */
#include "client/gui/controls/SkillTopButtonHelper.h"

#include "client/gui/images/CanvasExtension.h"
#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"
#include "engine/ui/Button.h"

REGISTER(SkillTopButtonHelper, Component)
{
    using Helper = SkillTopButtonHelper;
    c.Field<&Helper::m_Hide>("m_Hide");
    c.Field<&Helper::isTween>("isTween");
    c.Field<&Helper::tweenRect>("tweenRect");
    c.Field<&Helper::hidePos>("hidePos");
    c.Field<&Helper::showPos>("showPos");
    c.Field<&Helper::arrowHideAngle>("arrowHideAngle");
    c.Field<&Helper::arrowShowAngle>("arrowShowAngle");
    c.Field<&Helper::m_Arrow>("m_Arrow");
    c.Field<&Helper::m_ActiveObject>("m_ActiveObject");
    c.Operation<&Helper::OnClick>("OnClick");
    c.Operation<&Helper::Refresh>("Refresh");
}

void SkillTopButtonHelper::Start()
{
    // Start does not call Refresh, so the scene has to match the stored m_Hide until the first
    // click.
    if (auto* button = GetComponent<Button>())
        CanvasExtension::AddClickEvent(*button, {this, &SkillTopButtonHelper::OnClick});
}

void SkillTopButtonHelper::OnClick()
{
    m_Hide = !m_Hide;
    Refresh();
}

// Reads m_Hide without changing it, so repeated calls lead to the same end state.
void SkillTopButtonHelper::Refresh()
{
    if (isTween)
    {
        if (tweenRect)
            Tweens::AnchoredPosition(*tweenRect, m_Hide ? hidePos : showPos, 0.1f)->unscaled = true;
        if (m_Arrow)
            Tweens::LocalRotation(*m_Arrow, m_Hide ? arrowHideAngle : arrowShowAngle, 0.1f)->unscaled = true;
        // With tweens on, m_ActiveObject is left alone, even if it is set.
        return;
    }
    if (m_ActiveObject)
        m_ActiveObject->SetActive(!m_Hide);
    // The two arrow angle fields count only for tweens; here the arrow is turned to 90 degrees
    // when hidden and 0 when shown.
    if (m_Arrow)
        m_Arrow->setLocalEulerAngles({0, 0, m_Hide ? 90 : 0});
}

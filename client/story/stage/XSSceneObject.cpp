#include "client/story/stage/XSSceneObject.h"

#include "client/story/stage/StoryScene.h"
#include "engine/objects/ActiveOverride.h"
#include "engine/objects/Register.h"

using ActiveType = XSSceneObjectActive::ActiveType;

REGISTER_ENUM(XSSceneObjectActive::ActiveType)
{
    c.Value("Active", ActiveType::Active);
    c.Value("Inactive", ActiveType::Inactive);
    c.Value("Revert", ActiveType::Revert);
}

REGISTER(XSSceneObjectActive, Component)
{
    using A = XSSceneObjectActive;
    c.Field<&A::objectRelative>("objectRelative");
    c.Field<&A::type>("type");
    c.Field<&A::m_Revert>("m_Revert");
    c.Field<&A::onFirst>("onFirst", Marks::Read);
    c.Field<&A::target>("target", Marks::Read);
}

REGISTER(XSScenePlayAnimation, Component)
{
    using A = XSScenePlayAnimation;
    c.Field<&A::animClipName>("animClipName");
    c.Field<&A::objectRelative>("objectRelative");
    c.Field<&A::revert>("revert");
    c.Field<&A::anim>("anim", Marks::Read);
    c.Field<&A::animator>("animator", Marks::Read);
}

void XSSceneObjectActive::OnEnable()
{
    target = StoryScene::Find<SceneObject>(objectRelative);
    if (!target)
        return;
    if (std::exchange(m_isEnabling, true)) // the target may hold it
        return;
    onFirst = target->activeSelf();
    if (type != ActiveType::Active)
        Switch(false);
    if (type != ActiveType::Inactive)
        Switch(true);
    m_isEnabling = false;
}

void XSSceneObjectActive::Switch(bool active)
{
    if (target && !m_Revert)
        target->SetActive(active);
    if (target && (m_Revert || target->activeSelf() != active)) // another story may hold it
        ActiveOverride::Set(*target, *this, active);
}

void XSSceneObjectActive::OnDisable()
{
    if (target)
        ActiveOverride::Release(*target, *this);
}

void XSScenePlayAnimation::OnEnable()
{
    if (std::exchange(m_isEnabling, true)) // what it plays may hold it
        return;
    anim = StoryScene::Find<ClipPlayer>(objectRelative);
    if (anim)
    {
        anim->sceneObject()->SetActive(false);
        if (anim)
            anim->sceneObject()->SetActive(true);
        if (anim)
            anim->Play(animClipName);
    }
    animator = StoryScene::Find<AnimationController>(objectRelative);
    if (animator)
        animator->Play(animClipName);
    m_isEnabling = false;
}

void XSScenePlayAnimation::OnDisable()
{
    if (!revert || !anim || !anim->Play(animClipName))
        return;
    if (ClipState* state = anim->GetState(animClipName))
    {
        state->setTime(0);
        anim->Sample();
        state->enabled = false;
    }
}

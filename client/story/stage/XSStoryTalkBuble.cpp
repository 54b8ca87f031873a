#include "client/story/stage/XSStoryTalkBuble.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

REGISTER(XSStoryTalkBuble, Component)
{
    using B = XSStoryTalkBuble;
    c.Field<&B::camera>("camera");
    c.Field<&B::target>("target");
    c.Field<&B::alpha>("alpha");
    c.Field<&B::fadeSpeed>("fadeSpeed");
    c.Field<&B::canvasGroup>("canvasGroup");
    c.Field<&B::FADE_DISTANCE>("FADE_DISTANCE");
    c.Field<&B::FADE_THRESHOLD>("FADE_THRESHOLD");
    c.Field<&B::m_sizeMax>("SIZE_MAX"); // a macro has its name
    c.Field<&B::SIZE_THRESHOLD>("SIZE_THRESHOLD");
    c.Field<&B::m_TargetNullOffeset>("m_TargetNullOffeset");
}

void XSStoryTalkBuble::Update()
{
    if (!camera || !target)
        return;
    Transform& own = *transform();
    own.setRotation(LookRotation(camera->forward()));
    own.setPosition(target->TransformPoint(m_TargetNullOffeset));
    const float distance = glm::distance(camera->position(), own.position());
    own.setLocalScale(Vector3(std::min(m_sizeMax, distance * SIZE_THRESHOLD)));
    if (!canvasGroup)
        return;
    const float seen = 1 - FADE_THRESHOLD * std::max(distance - FADE_DISTANCE, 0.0f);
    const float part = fadeSpeed > 0 ? Clamp01(fadeSpeed * static_cast<float>(Clock::deltaTime())) : 1;
    canvasGroup->alpha = Lerp(canvasGroup->alpha, std::min(std::max(seen, 0.0f), alpha), part);
}

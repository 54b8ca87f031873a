/*
 * Drives the alpha of a canvas group by hand in Update, without a tween. One timer covers both the
 * pause and the fade of a direction, and isforward tells which way the fade goes.
 */
#include "client/gui/motion/XAlphaBreath.h"

#include "client/core/EngineExtension.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/ui/CanvasGroup.h"

REGISTER(XAlphaBreath, Component)
{
    c.Field<&XAlphaBreath::alphaTween>("alphaTween");
    c.Field<&XAlphaBreath::speed>("speed");
    c.Field<&XAlphaBreath::delay>("delay");
    c.Field<&XAlphaBreath::interactable>("interactable", Marks::Content);
    c.Field<&XAlphaBreath::blocksRaycasts>("blocksRaycasts", Marks::Content);
    c.Field<&XAlphaBreath::ignoreParentGroups>("ignoreParentGroups", Marks::Content);
    c.Field<&XAlphaBreath::coutAlpha>("coutAlpha", Marks::Read);
    c.Field<&XAlphaBreath::isforward>("isforward", Marks::Content);
}

void XAlphaBreath::OnCreate()
{
    m_canvasgroup = EngineExtension::TryAddComponent<CanvasGroup>(*sceneObject());
    m_canvasgroup->setInteractable(interactable);
    m_canvasgroup->blocksRaycasts = blocksRaycasts;
    m_canvasgroup->ignoreParentGroups = ignoreParentGroups;
    // With isforward unset the first fade runs from y to x, so starting at y avoids a jump.
    m_canvasgroup->alpha = coutAlpha = alphaTween.y;
}

void XAlphaBreath::Update()
{
    timeintal += static_cast<float>(Clock::deltaTime());
    if (timeintal <= delay || !m_canvasgroup)
        return;
    // With delay 0.5 and speed 2, a timer of 1.5 gives 0.5. The numerator is above 0 here, so a
    // speed of 0 jumps straight to the end.
    const float share = Clamp01((timeintal - delay) / speed);
    coutAlpha = std::lerp(alphaTween.x, alphaTween.y, isforward ? share : 1 - share);
    if (share >= 1)
    {
        timeintal = 0;
        isforward = !isforward;
    }
    m_canvasgroup->alpha = coutAlpha;
}

/*
 * Fades a canvas group from alphaTween.x to alphaTween.y after a delay, using the delay and stop
 * logic of PropertyTween. Group supplies the canvas group to the other methods and applies the
 * stored settings to it when it is first fetched.
 */
#include "client/gui/motion/XAlphaFade.h"

#include "client/core/EngineExtension.h"
#include "engine/objects/Register.h"
#include "engine/ui/CanvasGroup.h"

using namespace XGUI;

REGISTER(XAlphaFade, PropertyTween)
{
    c.Field<&XAlphaFade::alphaTween>("alphaTween");
    c.Field<&XAlphaFade::delay>("delay");
    c.Field<&XAlphaFade::interactable>("interactable", Marks::Content);
    c.Field<&XAlphaFade::blocksRaycasts>("blocksRaycasts", Marks::Content);
    c.Field<&XAlphaFade::ignoreParentGroups>("ignoreParentGroups", Marks::Content);
    c.Field<&XAlphaFade::loopType>("loopType");
    c.Field<&XAlphaFade::loopTimes>("loopTimes");
    c.Callback<&XAlphaFade::onCompleteOnceCall>("onCompleteOnceCall");
}

CanvasGroup& XAlphaFade::Group()
{
    if (!m_canvasgroup)
    {
        m_canvasgroup = EngineExtension::TryAddComponent<CanvasGroup>(*sceneObject());
        m_canvasgroup->setInteractable(interactable);
        m_canvasgroup->blocksRaycasts = blocksRaycasts;
        m_canvasgroup->ignoreParentGroups = ignoreParentGroups;
    }
    return *m_canvasgroup;
}

void XAlphaFade::OnCreate()
{
    Group();
}

Component* XAlphaFade::moved() const
{
    // Null until Group has run for the first time.
    return m_canvasgroup;
}

bool XAlphaFade::Place(bool atEnd)
{
    // Goes through Group, so a value can be placed before OnCreate.
    Group().alpha = atEnd ? alphaTween.y : alphaTween.x;
    return true;
}

void XAlphaFade::Play()
{
    // The start value already shows during the delay, and Fade then animates from it, since its
    // tween is given only the end value.
    ResetEx();
    BeginAfter(delay, {this, &XAlphaFade::Fade});
}

void XAlphaFade::Fade()
{
    Ref<Tween> fade = Tweens::Alpha(Group(), alphaTween.y, duration);
    fade->loops = loopTimes;
    fade->loopType = loopType;
    fade->onComplete = {this, &XAlphaFade::Complete};
}

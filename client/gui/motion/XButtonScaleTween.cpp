#include "client/gui/motion/XButtonScaleTween.h"

#include "engine/objects/Register.h"
#include "engine/tweening/Tweens.h"

using namespace XGUI;

REGISTER(XButtonScaleTween, Component)
{
    c.Field<&XButtonScaleTween::EndValue>("EndValue");
    c.Field<&XButtonScaleTween::Duration>("Duration");
    c.Field<&XButtonScaleTween::isEnable>("isEnable");
    c.Field<&XButtonScaleTween::handleTarget>("handleTarget");
    c.Field<&XButtonScaleTween::target>("target");
    c.Property<[](XButtonScaleTween& self)
               {
                   self.Handle();
                   return self.orginScale;
               },
               [](XButtonScaleTween& self, Vector3 scale)
               {
                   self.orginScale = scale;
                   self.m_knowsScale = true;
               }>("orginScale");
    c.Field<&XButtonScaleTween::isdown>("isdown", Marks::ReadWrite);
    c.Property<&XButtonScaleTween::returnScale, &XButtonScaleTween::setReturnScale>("returnScale",
                                                                                    Marks::Content);
    c.Callback<&XButtonScaleTween::onPointerDown>("onPointerDown");
    c.Callback<&XButtonScaleTween::onPointerUp>("onPointerUp");
    c.Callback<&XButtonScaleTween::onPointerExit>("onPointerExit");
    c.Operation<&XButtonScaleTween::OnPointerDown>("OnPointerDown");
    c.Operation<&XButtonScaleTween::OnPointerUp>("OnPointerUp");
    c.Operation<&XButtonScaleTween::OnPointerExit>("OnPointerExit");
    c.Operation<&XButtonScaleTween::ScaleAnim>("ScaleAnim", {true});
}

Transform* XButtonScaleTween::Handle()
{
    if (!handleTarget)
        handleTarget = transform();
    if (!std::exchange(m_knowsScale, true))
        orginScale = handleTarget->localScale();
    return handleTarget;
}

Vector3 XButtonScaleTween::returnScale() const
{
    return isdown || (m_release && m_release->running()) ? orginScale : c_zero;
}

void XButtonScaleTween::setReturnScale(Vector3 scale)
{
    if (scale == c_zero)
        return;
    orginScale = scale;
    m_returns = m_knowsScale = true;
}

void XButtonScaleTween::OnCreate()
{
    Handle();
    if (std::exchange(m_returns, false))
        handleTarget->setLocalScale(orginScale);
    if (auto* control = GetComponent<Selectable>())
        target = control;
}

void XButtonScaleTween::OnDisable()
{
    // The release will not be reported.
    if (!std::exchange(isdown, false) || !handleTarget)
        return;
    Tweens::Kill(handleTarget);
    handleTarget->setLocalScale(orginScale);
}

void XButtonScaleTween::OnDestroy()
{
    Tweens::Kill(handleTarget);
    for (Action<>* callback : {&onPointerDown, &onPointerUp, &onPointerExit})
        callback->Clear();
}

void XButtonScaleTween::OnPointerDown(PointerEvent&)
{
    if (!target)
        target = GetComponent<Selectable>(); // scripts may have added it later
    if (!isAwake())
        return;
    isdown = true;
    ScaleAnim();
    onPointerDown();
}

void XButtonScaleTween::OnPointerUp(PointerEvent&)
{
    Release(onPointerUp);
}

void XButtonScaleTween::OnPointerExit(PointerEvent&)
{
    Release(onPointerExit);
}

void XButtonScaleTween::Release(const Action<>& callback)
{
    if (!std::exchange(isdown, false))
        return;
    ScaleAnim(false); // even if the button was disabled while it was held
    if (isAwake())
        callback();
}

void XButtonScaleTween::ScaleAnim(bool isForward)
{
    Transform* handle = Handle();
    Tweens::Kill(handle);
    Ref<Tween> scaling = Tweens::Scale(*handle, isForward ? orginScale * EndValue : orginScale, Duration);
    scaling->unscaled = true;
    m_release = isForward ? nullptr : scaling;
}

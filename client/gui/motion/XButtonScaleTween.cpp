/*
 * Shrinks a handle object while the button is pressed and restores it on release, exit or
 * disabling. The normal scale is learned in Handle or set from outside, and each step of the tween
 * goes through SetScale, which gives way as soon as other code has changed the scale. The flag
 * isdown pairs each accepted press with one release.
 */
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
                   // Lets the scale be learned first, so a read before the first press gives the
                   // real one.
                   self.Handle();
                   return self.orginScale;
               },
               [](XButtonScaleTween& self, Vector3 scale)
               {
                   self.orginScale = scale;
                   // Keeps Handle from overwriting the given scale with the current one.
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
    const Vector3 scale = handleTarget->localScale();
    // A scale of zero or one in the middle of an animation is not the normal size, so learning
    // waits for a later call.
    if (!m_knowsScale && scale.x != 0 && scale.y != 0 &&
        !Tweens::IsAnimated(handleTarget, TweenedProperty::Scale))
    {
        orginScale = scale;
        m_knowsScale = true;
    }
    return handleTarget;
}

void XButtonScaleTween::setReturnScale(Vector3 scale)
{
    // Zero stands for an object that was not scaled when it was read, so there is nothing to
    // restore.
    if (scale == c_zero)
        return;
    orginScale = scale;
    m_returns = m_knowsScale = true;
}

void XButtonScaleTween::OnCreate()
{
    Handle();
    // Handle comes first because it fills in handleTarget. It leaves orginScale alone here, as
    // setReturnScale has marked it as known.
    if (std::exchange(m_returns, false))
        handleTarget->setLocalScale(orginScale);
    if (auto* control = GetComponent<Selectable>())
        target = control;
}

void XButtonScaleTween::OnDisable()
{
    // The release will not be reported.
    const bool wasScaled = isScaled();
    // Cleared only after isScaled was asked, since that depends on it.
    isdown = false;
    if (!wasScaled)
        return;
    Tweens::Kill(handleTarget, TweenedProperty::Scale);
    handleTarget->setLocalScale(orginScale);
}

void XButtonScaleTween::OnDestroy()
{
    // Ends only the tween started here, so other animations of the handle go on.
    if (m_scaling)
        m_scaling->Kill();
    for (Action<>* callback : {&onPointerDown, &onPointerUp, &onPointerExit})
        callback->Clear();
}

void XButtonScaleTween::OnPointerDown(PointerEvent&)
{
    if (!target)
        target = GetComponent<Selectable>(); // scripts may have added it later
    // A press refused here leaves isdown unset, so its release is ignored as well.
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
    // When the pointer leaves and is then released, only the first of the two events counts.
    if (!std::exchange(isdown, false))
        return;
    if (isOwnScale())
        ScaleAnim(false); // even if the button was disabled while it was held
    else
        m_knowsScale = false;
    if (isAwake())
        callback();
}

void XButtonScaleTween::ScaleAnim(bool isForward)
{
    Transform* handle = Handle();
    if (!m_knowsScale)
        return;
    Tweens::Kill(handle, TweenedProperty::Scale);
    // Taken after the kill, so that the first step in SetScale finds the scale it expects and is
    // not mistaken for a foreign change.
    m_shownScale = handle->localScale();
    m_scaling = Tweens::Vector(
        handle, [handle = Ref(handle)] { return handle->localScale(); }, {this, &XButtonScaleTween::SetScale},
        isForward ? orginScale * EndValue : orginScale, Duration);
    m_scaling->setKey(handle);
    m_scaling->property = TweenedProperty::Scale;
    // Runs in real time, so the button also reacts while game time is paused.
    m_scaling->unscaled = true;
}

void XButtonScaleTween::SetScale(Vector3 scale)
{
    if (isOwnScale())
        return handleTarget->setLocalScale(m_shownScale = scale);
    m_scaling->Kill();
    m_knowsScale = false; // the next press looks again
}

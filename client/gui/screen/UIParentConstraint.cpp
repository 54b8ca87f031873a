/*
 * Places a user interface element each LateUpdate where the scene camera sees the target.
 * UpdatePos reads the target's position, GetScreenPos converts it to the local space of the
 * element's parent, and the result becomes the anchored position. When no place can be computed,
 * the element goes to defualtV.
 */
#include "client/gui/screen/UIParentConstraint.h"

#include "client/core/LateOrder.h"
#include "engine/objects/Register.h"
#include "engine/ui/ScreenPoints.h"

REGISTER(UIParentConstraint, Component)
{
    using T = UIParentConstraint;
    c.ExecutionOrder(LateOrder::c_onCamera);
    c.Field<&T::target>("target");
    c.Field<&T::SceneCamera>("SceneCamera");
    c.Field<&T::UICamera>("UICamera");
    c.Field<&T::offsetRef>("offsetRef");
    c.Field<&T::defualtV>("defualtV");
    c.Field<&T::targetRef>("targetRef");
    c.Field<&T::positionRef>("positionRef", Marks::ReadWrite);
    c.Field<&T::rectTransform>("rectTransform", Marks::ReadWrite);
    c.Operation<&T::GetParentRTS>("GetParentRTS");
    c.Operation<&T::GetScreenPos>("GetScreenPos");
    c.Operation<&T::UpdatePos>("UpdatePos");
}

void UIParentConstraint::OnCreate()
{
    rectTransform = RectTransform::Of(transform());
}

RectTransform* UIParentConstraint::GetParentRTS()
{
    if (!rectTransform) // never shown yet
        rectTransform = RectTransform::Of(transform());
    return rectTransform ? RectTransform::Of(rectTransform->parent()) : nullptr;
}

Vector3 UIParentConstraint::GetScreenPos(Vector3 pos, Vector3 offset)
{
    const RectTransform* parent = GetParentRTS();
    if (!parent || !UICamera || !SceneCamera)
        return defualtV;
    // The render targets of the two cameras may differ in size, so the position is converted by the viewport.
    const Vector3 seen = SceneCamera->WorldToViewportPoint(pos);
    Vector2 place;
    // A point behind the camera can still project into the viewport, so the depth is tested first.
    // As an example, a viewport point of (0.5, 0.5) becomes (960, 540) for a 1920 by 1080 target
    // of UICamera, and is then converted to the parent's space.
    if (seen.z <= 0 || // behind the camera
        !ScreenPoints::ToLocal(*parent, Vector2(UICamera->ViewportToScreenPoint(seen)), UICamera, place))
        return defualtV;
    return {place + Vector2(offset), 0};
}

void UIParentConstraint::UpdatePos()
{
    // GetParentRTS also fills in rectTransform, and returns a parent only if it is set, so the
    // lines below can use it. UICamera is not tested here: without it the element moves to
    // defualtV.
    if (!target || !GetParentRTS() || !SceneCamera)
        return;
    positionRef = target->position();
    rectTransform->setAnchoredPosition(GetScreenPos(positionRef, offsetRef));
    rectTransform->setLocalRotation(c_identity);
}

/*
 * Has the graphic on the same object build its vertices again when the effect is switched on or
 * off, if there is one.
 */
#include "engine/ui/MeshEffect.h"

#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

REGISTER(MeshEffect, UIElement)
{
    c.Property<&MeshEffect::graphic>("graphic");
}

void MeshEffect::Refresh()
{
    if (Graphic* changed = graphic())
        changed->SetVerticesDirty();
}

void MeshEffect::OnEnable()
{
    UIElement::OnEnable();
    Refresh();
}

void MeshEffect::OnDisable()
{
    UIElement::OnDisable();
    Refresh();
}

/*
 * Finds the canvas an effect belongs to and the sorting order it starts from. baseOrder relies on
 * GetRootCanvas and falls back to 0 when there is no canvas above.
 */
#include "client/gui/screen/FXBehaviour.h"

#include "engine/animation/AnimationController.h"
#include "engine/objects/Register.h"
#include "engine/physics/Collider.h"
#include "engine/rendering/renderers/SpriteRenderer.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"

REGISTER(FXBehaviour, Component)
{
    c.Property<&FXBehaviour::transform>("CacheTransform");
    c.Property<&FXBehaviour::GetComponent<AnimationController>>("CacheAnimator");
    c.Property<&FXBehaviour::GetComponent<Collider>>("CacheCollider");
    c.Property<&FXBehaviour::GetComponent<Image>>("CacheImage");
    c.Property<&FXBehaviour::GetComponent<SpriteRenderer>>("CacheSpriteRenderer");
    c.Operation<&FXBehaviour::GetRootCanvas>("GetRootCanvas");
}

Canvas* FXBehaviour::GetRootCanvas() const
{
    // The search starts at the parent, so a canvas on the object itself is skipped. Otherwise its
    // own sorting order could be taken as the base to which that order is added.
    const Transform* parent = transform()->parent();
    return parent ? parent->sceneObject()->GetComponentInParent<Canvas>(true) : nullptr;
}

int FXBehaviour::baseOrder() const
{
    const Canvas* canvas = GetRootCanvas();
    return canvas ? canvas->sortingOrder() : 0;
}

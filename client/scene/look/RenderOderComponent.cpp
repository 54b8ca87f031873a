/*
 * Copies one sorting order to the meshes below the object, at creation and whenever setOrder
 * brings a new value. A mesh added later, or a direct write to the field, needs a call of
 * SetOrder.
 */
#include "client/scene/look/RenderOderComponent.h"

#include "engine/objects/Register.h"
#include "engine/rendering/renderers/MeshRenderer.h"

REGISTER(RenderOderComponent, Component)
{
    c.Field<&RenderOderComponent::order>("order");
    c.Property<&RenderOderComponent::Order, &RenderOderComponent::setOrder>("Order");
    c.Operation<&RenderOderComponent::SetOrder>("SetOrder");
}

void RenderOderComponent::setOrder(std::int32_t value)
{
    if (std::exchange(order, value) != value)
        SetOrder();
}

void RenderOderComponent::SetOrder()
{
    sceneObject()->ForEachInChildren<MeshRenderer>(true, [&](MeshRenderer& renderer)
                                                   { renderer.sortingOrder = order; });
}

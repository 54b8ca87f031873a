/*
 * Switches between two named children of a model by their active flags. InitRenderName must have
 * found both before SetRenderActive has an effect, and IsReplaced reads the flags back instead of
 * keeping a state of its own.
 */
#include "client/avatar/parts/EntityRenderReplace.h"

#include "client/core/EngineExtension.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

REGISTER(EntityRenderReplace, Component) {}

EntityRenderReplace* EntityRenderReplace::Get(Transform* target)
{
    return target ? EngineExtension::TryAddComponent<EntityRenderReplace>(*target->sceneObject()) : nullptr;
}

void EntityRenderReplace::Revert(Transform* target)
{
    // Only looks for the component, so that reverting a model without one adds nothing.
    if (auto* replace = target ? target->GetComponent<EntityRenderReplace>() : nullptr)
        replace->SetRenderActive(0);
}

void EntityRenderReplace::InitRenderName(const std::string& srcName, const std::string& replaceName)
{
    srcTrans = transform()->Find(srcName);
    replaceTrans = transform()->Find(replaceName);
}

bool EntityRenderReplace::IsReplaced(const Transform& shape) const
{
    // Asks for the child's own flag, so hiding the whole model does not count as a replacement.
    const auto hides = [&](const Ref<Transform>& part)
    { return part && !part->sceneObject()->activeSelf() && shape.IsChildOf(part); };
    return hides(srcTrans) || hides(replaceTrans);
}

void EntityRenderReplace::SetRenderActive(std::int32_t index)
{
    if (!srcTrans || !replaceTrans || (index != 0 && index != 1))
        return;
    srcTrans->sceneObject()->SetActive(index == 0);
    replaceTrans->sceneObject()->SetActive(index == 1);
}

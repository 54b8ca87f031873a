#include "client/avatar/parts/PartControllers.h"

#include "client/avatar/parts/Bones.h"
#include "engine/animation/AskedNames.h"
#include "engine/objects/Register.h"

using namespace RirUdero;

REGISTER(PartAnimators, Counted)
{
    c.Field<&PartAnimators::animators>("animators", Marks::ReadWrite);
    c.Operation<&PartAnimators::Get>("Get");
}

const std::int32_t PartControllers::c_move = AskedNames::Own("move");

Ref<PartAnimators> PartAnimators::Of(const SceneObject& model)
{
    auto found = New<PartAnimators>();
    ForEachShown<AnimationController>(model, [&](AnimationController& animator)
                                      { found->animators.emplace_back(&animator); });
    return found;
}

AnimationController* PartAnimators::Get(std::int32_t index) const
{
    return index >= 0 && static_cast<std::size_t>(index) < animators.size()
               ? animators[static_cast<std::size_t>(index)].get()
               : nullptr;
}

void PartControllers::Set(std::int32_t partType, Ref<PartAnimators> controllers)
{
    const auto there = std::ranges::find(m_parts, partType, &Part::type);
    if (there == m_parts.end())
        m_parts.push_back({partType, std::move(controllers)});
    else
        there->controllers = std::move(controllers);
}

void PartControllers::Remove(std::int32_t partType)
{
    std::erase_if(m_parts, [&](const Part& part) { return part.type == partType; });
}

PartAnimators* PartControllers::GetPart(std::int32_t partType) const
{
    const auto there = std::ranges::find(m_parts, partType, &Part::type);
    return there == m_parts.end() ? nullptr : there->controllers.get();
}

AnimationController* PartControllers::Get(std::int32_t partType, std::int32_t index) const
{
    const PartAnimators* part = GetPart(partType);
    return part ? part->Get(index) : nullptr;
}

AnimationController* PartControllers::GetFirst(std::int32_t tag) const
{
    for (const Part& part : m_parts)
        if (XAvatar::IsTagged(part.type, tag))
            if (AnimationController* first = Ready(part.controllers->Get(0)))
                return first;
    return nullptr;
}

void PartControllers::SetSpeed(float speed, std::int32_t tag) const
{
    if (std::isfinite(speed))
        ForEach(tag, [&](AnimationController& controller) { controller.speed = speed; });
}

void PartControllers::SetRunSpeed(float speed, std::int32_t tag) const
{
    const PartAnimators* body = GetPart(XAvatar::bodyType);
    for (std::size_t i = 0; body && i < body->animators.size(); ++i)
        if (const AnimationController* controller = Ready(body->animators[i]))
            SetSpeed(controller->Get(c_move) != 0 ? speed : 1, tag);
}

AnimationController* PartControllers::Ready(AnimationController* controller)
{
    if (controller && !controller->initialised())
        controller->Rebind();
    return controller && controller->enabled() && controller->initialised() ? controller : nullptr;
}

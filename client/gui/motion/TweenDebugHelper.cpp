/*
 * Looks through the list of active tweens for one that animates an enabled object inside a given
 * view, and reports that object's name. The list is fetched once in Start, and each query walks it
 * in order, descending into sequences.
 */
#include "client/gui/motion/TweenDebugHelper.h"

#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

REGISTER(TweenDebugHelper, Component)
{
    c.Field<&TweenDebugHelper::activeTweens>("activeTweens", Marks::ReadWrite);
    c.Operation<&TweenDebugHelper::CheckActiveTween>("CheckActiveTween");
    c.Operation<&TweenDebugHelper::CheckIsChild>("CheckIsChild");
    c.Operation<&TweenDebugHelper::CheckChildRecursive>("CheckChildRecursive");
}

void TweenDebugHelper::Start()
{
    activeTweens = Tweens::active();
}

std::string TweenDebugHelper::CheckActiveTween(const Transform* view) const
{
    // Before Start has run there is no list, and the answer is empty.
    if (!view || !activeTweens)
        return {};
    for (const Ref<Tween>& tween : activeTweens->items)
        if (std::string name = tween ? MovedBy(*tween, view) : ""; !name.empty())
            return name;
    return {};
}

std::string TweenDebugHelper::MovedBy(const Tween& tween, const Transform* view) const
{
    // A key that is no component gives null here, which leaves only the steps of a sequence to
    // look at.
    auto* moved = dynamic_cast<Component*>(tween.key());
    if (moved && moved->isActiveAndEnabled() && CheckIsChild(view, moved->transform()))
        return moved->name();
    if (auto* sequence = dynamic_cast<const TweenSequence*>(&tween))
        for (const Ref<Tween>& step : sequence->steps())
            if (std::string name = MovedBy(*step, view); !name.empty())
                return name;
    return {};
}

bool TweenDebugHelper::CheckIsChild(const Transform* root, const Transform* transform) const
{
    // With 20 levels the root is found at most 19 parents above the transform.
    return CheckChildRecursive(root, transform, 20);
}

bool TweenDebugHelper::CheckChildRecursive(const Transform* root, const Transform* transform,
                                           std::int32_t depth) const
{
    // Searched upwards, where each transform has only one parent.
    for (; root && transform && depth > 0; transform = transform->parent(), --depth)
        if (transform == root)
            return true;
    return false;
}

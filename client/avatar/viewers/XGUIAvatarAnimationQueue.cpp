/*
 * Runs a list of animation states as a coroutine, waiting out each clip before the next. A new
 * call to PlayAnimation stops the running routine first, so two lists never overlap.
 */
#include "client/avatar/viewers/XGUIAvatarAnimationQueue.h"

#include "client/core/Split.h"
#include "engine/io/Text.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

REGISTER(XGUIAvatarAnimationQueue, Component) {}

void XGUIAvatarAnimationQueue::PlayAnimation(const std::string& wait)
{
    if (!isActiveAndEnabled())
        return;
    if (!animation)
        animation = GetComponent<AnimationController>();
    if (!animation || !animation->controller())
        return;
    StopAllRoutines();
    StartRoutine(Play(wait));
}

// The text is taken by value because the parts are views into it and must outlive each co_await.
Ref<Routine> XGUIAvatarAnimationQueue::Play(std::string wait)
{
    const std::vector<std::string_view> parts = Split(wait, '|');
    for (std::size_t i = 1; i < parts.size() && animation; ++i)
    {
        const std::string name = Format("{0}_{1}", parts[0], parts[i]);
        const AnimationClip* shown = nullptr;
        for (const Ref<AnimationClip>& clip : animation->clips())
            if (clip && clip->name() == name)
                shown = clip;
        if (shown)
            animation->Play(parts[i], -1, 0.0);
        // A step without a matching clip plays nothing and waits zero seconds, yet is still
        // reported.
        co_await Seconds(shown ? shown->length : 0);
        queueAction(static_cast<std::int32_t>(i));
    }
}

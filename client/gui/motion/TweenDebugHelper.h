#pragma once

#include "engine/objects/Component.h"
#include "engine/tweening/Tweens.h"

/// Finds running animations in a view.
class TweenDebugHelper : public Component
{
    REGISTERED(TweenDebugHelper)

public:
    Ref<Tweens::List> activeTweens;

    /// Name of the first animated object at or below the view; empty when there is none.
    std::string CheckActiveTween(const Transform* view) const;
    bool CheckIsChild(const Transform* root, const Transform* transform) const;
    /// `depth` is the number of levels to search, including the root's.
    bool CheckChildRecursive(const Transform* root, const Transform* transform, std::int32_t depth) const;

protected:
    void Start() override;

private:
    std::string MovedBy(const Tween& tween, const Transform* view) const;
};

#pragma once

#include "engine/objects/Component.h"
#include "engine/tweening/Tweens.h"

/// Finds what still moves in a view.
class TweenDebugHelper : public Component
{
    REGISTERED(TweenDebugHelper)

public:
    Ref<Tweens::List> activeTweens;

    /// The name of the first moving object at or below the view; empty when all stand still.
    std::string CheckActiveTween(const Transform* view) const;
    bool CheckIsChild(const Transform* root, const Transform* transform) const;
    /// `depth` counts the levels that are looked at, the root's included.
    bool CheckChildRecursive(const Transform* root, const Transform* transform, std::int32_t depth) const;

protected:
    void Start() override;

private:
    std::string MovedBy(const Tween& tween, const Transform* view) const;
};

#pragma once

#include "engine/animation/OverrideController.h"
#include "engine/objects/Component.h"
#include "engine/objects/State.h"

/// Plays a model's own clips on one of three state machines that the authors are working on. Only in their builds.
class XAvatarAnimationControllerPreview : public Component
{
    REGISTERED(XAvatarAnimationControllerPreview)

public:
    // For models whose own machine is called "GME_Player…", "GME_Common…" or "GME_UI…".
    static inline State<Ref<ControllerAsset>> controller, common, ui;

    void Replace();

protected:
    void OnCreate() override { Replace(); }
};

/*
 * Puts a model's own clips on one of three preview state machines, chosen by how the name of the
 * overridden machine begins. OnCreate calls Replace, which leaves the animator as it is when it
 * has no override controller or no preview machine fits.
 */
#include "client/avatar/parts/XAvatarAnimationControllerPreview.h"

#include "engine/animation/AnimationController.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

REGISTER(XAvatarAnimationControllerPreview, Component) {}

static ControllerAsset* MachineFor(const ControllerAsset& own)
{
    using Preview = XAvatarAnimationControllerPreview;
    const std::string& name = own.name();
    return name.starts_with("GME_Player")   ? Preview::controller
           : name.starts_with("GME_Common") ? Preview::common
           : name.starts_with("GME_UI")     ? Preview::ui
                                            : Ref<ControllerAsset>();
}

void XAvatarAnimationControllerPreview::Replace()
{
    auto* animator = GetComponent<AnimationController>();
    const auto* own = animator ? dynamic_cast<OverrideController*>(animator->controller()) : nullptr;
    ControllerAsset* machine = own && own->base() ? MachineFor(*own->base()) : nullptr;
    if (!machine)
        return;
    const auto preview = New<OverrideController>(machine);
    // Clips are carried over by the name of the base clip; slots without a replacement are left to
    // the preview machine.
    for (const ClipOverride& slot : own->GetOverrides())
        if (slot.base && slot.clip)
            preview->SetClip(slot.base->name(), slot.clip);
    animator->setController(preview);
}

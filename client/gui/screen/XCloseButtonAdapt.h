#pragma once

#include "engine/objects/Component.h"

/// Marks the button that closes a window: the exit key presses the one in front. Where the interface is scaled to the
/// device, the button keeps its size.
class XCloseButtonAdapt : public Component
{
    REGISTERED(XCloseButtonAdapt)

protected:
    void OnEnable() override;
    void OnDisable() override;
    void Start() override;
};

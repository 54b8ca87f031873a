#pragma once

#include "engine/objects/Component.h"
#include "engine/rendering/gui/Gui.h"

/// Shows developers the frame rate and what the last frame drew, in a corner of the screen.
class DebugOverlay : public Component, public GuiHook
{
    REGISTERED(DebugOverlay)

public:
    void OnGui() override;
};

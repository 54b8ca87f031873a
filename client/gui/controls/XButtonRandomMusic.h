#pragma once

#include "engine/objects/Component.h"
#include "engine/ui/EventHandlers.h"

namespace XGUI
{

/// Plays a random sound from a list when it is pressed.
class XButtonRandomMusic : public Component, public PointerDownHandler
{
    REGISTERED(XButtonRandomMusic)

public:
    bool isEnable = true;
    std::vector<std::string> AudiomusicName{"ui_guanbi01.ogg", "ui_guanbi02.ogg", "ui_guanbi03.ogg"};

    void OnPointerDown(PointerEvent& event) override;
};

} // namespace XGUI

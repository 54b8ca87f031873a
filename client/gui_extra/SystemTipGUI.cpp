/*
 * Registers the component and lets scripts leave out the second argument, false.
 */
#include "client/gui_extra/SystemTipGUI.h"

#include "engine/objects/Register.h"

REGISTER(SystemTipGUI, Component)
{
    c.Operation<&SystemTipGUI::ShowTip>("ShowTip", {false});
}

void SystemTipGUI::ShowTip(const std::string&, bool) {}

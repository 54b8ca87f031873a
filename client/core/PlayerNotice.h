#pragma once

#include "engine/objects/Routine.h"

/// Messages to the player from code below the user interface. The launcher's message box implements them;
/// without one they return at once.
struct PlayerNotice
{
    /// Shows a text and a button, with the text of that id, until the box is closed.
    static Ref<Routine> (*Tell)(std::string content, std::int32_t sureId);
    /// Quits the game when the player presses the button of this alert.
    static Ref<Routine> (*QuitAfter)(std::string content, std::string button);
    /// Tells the player that there is no network, until there is one.
    static Ref<Routine> (*WaitForNetwork)();
    /// Asks the player to restart the game, and quits it.
    static Ref<Routine> (*CloseApplication)();
};

#pragma once

#include "engine/objects/Routine.h"

/// What code that knows no screens tells the player. The start's message box fills it in; without one nobody is asked
/// and nobody waits.
struct PlayerNotice
{
    /// Shows a text and a button, whose text has the number, until the box is closed.
    static Ref<Routine> (*Tell)(std::string content, std::int32_t sureId);
    /// Ends the game with the next button of this alert, and with no later one.
    static Ref<Routine> (*QuitAfter)(std::string content, std::string button);
    /// Tells the player that there is no network, until there is one.
    static Ref<Routine> (*WaitForNetwork)();
    /// Asks the player to start the game again, and ends it.
    static Ref<Routine> (*CloseApplication)();
};

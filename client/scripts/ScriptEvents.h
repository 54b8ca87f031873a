#pragma once

#include "engine/lua/LuaState.h"

/// The scripts' event bus: their table `EventDefine` gives each event a number, `Dispatcher.dispatchEvent` hears them
/// all.
struct ScriptEvents
{
    /// What goes wrong is logged with the module's name. Does nothing while there are no scripts.
    static void Raise(std::string_view eventName, std::string_view module, const LuaTable& data = {});
};

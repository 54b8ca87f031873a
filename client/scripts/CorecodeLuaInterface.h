#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/State.h"

/// Functions of the scripts that the client's own code calls.
class CorecodeLuaInterface
{
public:
    using Language = Callback<std::string, std::int32_t>;

    static inline State<Language> s_Language; ///< texts in the player's language, by number

    static void InitAllInterface();
    static void UnAllInterface();

    /// "⊙" until the scripts are there.
    static std::string GetLanguage(std::int32_t id);
};

/// Its other name.
using CSharpLuaInterface = CorecodeLuaInterface;

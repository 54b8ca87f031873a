#include "client/scripts/CorecodeLuaInterface.h"

#include "engine/lua/LuaState.h"

void CorecodeLuaInterface::InitAllInterface()
{
    s_Language = LuaState::Get<Language>("get_lan");
}

void CorecodeLuaInterface::UnAllInterface()
{
    s_Language.Clear();
}

std::string CorecodeLuaInterface::GetLanguage(std::int32_t id)
{
    return s_Language ? s_Language.Raise(id) : "⊙";
}

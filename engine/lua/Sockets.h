#pragma once

struct lua_State;

namespace lua
{
/// Opens the module `socket.core`: sockets of the scripts' own, which never wait for long.
int OpenSockets(lua_State* L);
} // namespace lua

// The folder's part in the frame.

#include "client/scripts/LuaLoader.h"
#include "engine/objects/Frame.h"

[[maybe_unused]] static const bool s_added = []
{
    Frame::Add(Phase::Reset, [] { LuaLoader::Reset(); });
    return true;
}();

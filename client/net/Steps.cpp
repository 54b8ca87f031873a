// The folder's part in the frame.

#include "client/net/LuaSerialization.h"
#include "client/net/NetworkDefine.h"
#include "client/net/NetworkProfiler.h"
#include "engine/objects/Frame.h"

// Initializing this static registers the callback, so no other code has to call anything here. The
// three resets run in the order written.
[[maybe_unused]] static const bool s_added = []
{
    Frame::Add(Phase::Reset,
               []
               {
                   Network::NetworkDefine::Reset();
                   Network::LuaSerialization::Reset();
                   Network::NetworkProfiler::Reset();
               });
    return true;
}();

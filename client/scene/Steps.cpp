// The folder's part in the frame.

#include "client/scene/AudioManager.h"
#include "engine/objects/Frame.h"

[[maybe_unused]] static const bool s_added = []
{
    Frame::Add(Phase::Reset, &AudioManager::Reset);
    return true;
}();

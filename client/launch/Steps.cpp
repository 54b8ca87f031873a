// The folder's part in the frame.

#include "client/launch/LaunchMode.h"
#include "client/launch/LaunchUpdate.h"
#include "engine/objects/Frame.h"

[[maybe_unused]] static const bool s_added = []
{
    Frame::Add(Phase::Reset,
               []
               {
                   LaunchMode::assetBundleMode = false;
                   LaunchMode::assetBundleModeLocalCode = false;
                   LaunchMode::assetRecordMode = false;
                   LaunchUpdate::Reset();
               });
    return true;
}();

// The folder's part in the frame.

#include "client/platform/AndroidPermission.h"
#include "client/platform/EngineVoiceManager.h"
#include "client/platform/RuntimeRecordManager.h"
#include "client/platform/TemperatureManager.h"
#include "client/platform/VoicePhpManager.h"
#include "client/platform/XMobileUtility.h"
#include "engine/objects/Frame.h"

// The lambda runs while static objects are set up and adds one step to the frame's Reset phase.
// That step empties the permission callbacks first and then resets the voice, recording and
// temperature managers. The variable's own value is not read.
[[maybe_unused]] static const bool s_added = []
{
    Frame::Add(Phase::Reset,
               []
               {
                   AndroidPermission::SDWriteCallLua.Clear();
                   XMobileUtility::PermissionsCallback.clear();
                   VoicePhpManager::Reset();
                   RuntimeRecordManager::Reset();
                   EngineVoiceManager::Reset();
                   TemperatureManager::Reset();
               });
    return true;
}();

// The folder's part in the frame.

#include "client/core/CanvasExtension.h"
#include "client/core/ClientSettings.h"
#include "client/core/GopManager.h"
#include "client/core/LuaLoader.h"
#include "client/core/ShieldWordTrie.h"
#include "client/core/TimerManager.h"
#include "client/core/XConfig.h"
#include "client/core/XLogger.h"
#include "client/core/XShader.h"
#include "client/core/XWebUtility.h"
#include "engine/objects/Frame.h"
#include "engine/rendering/Material.h"

[[maybe_unused]] static const bool s_added = []
{
    SetCallbackErrorHandler([](const std::exception& error) { XLogger::ERROR(error.what()); });
    Frame::Add(Phase::Reset,
               []
               {
                   TimerManager::Reset();
                   GopManager::Reset();
                   ClientSettings::Refresh();
                   XConfig::s_DefaultConfig = nullptr;
                   XWebUtility::s_UploadImageUrl.clear();
                   XLogger::Reset();
                   XShader::Reset();
                   ShieldWordTrie::Reset();
                   LuaLoader::Reset();
                   CanvasExtension::s_GrayMaterial = nullptr;
                   CanvasExtension::s_DimMaterial = nullptr;
               });
    return true;
}();

// The folder's part in the frame.

#include "client/core/QualityManager.h"
#include "client/launch/DefaultAlertGUI.h"
#include "client/launch/DefaultLoaderGUI.h"
#include "client/launch/DevicesComponent.h"
#include "client/launch/Launcher.h"
#include "client/launch/LauncherJugglery.h"
#include "client/launch/LaunchUpdate.h"
#include "client/scene/scenes/XScene.h"
#include "client/scene/triggers/CameraRotateFarTrigger.h"
#include "engine/objects/Frame.h"

[[maybe_unused]] static const bool s_added = []
{
    Launcher::onGameEnd().Add(
        []
        {
            XScene::ClearCallbacks();
            QualityManager::ClearCallbacks();
            CameraRotateFarTrigger::SetGameCameraRotate = nullptr;
            CameraRotateFarTrigger::GameCamera = nullptr;
        });
    Frame::Add(Phase::Reset,
               []
               {
                   LaunchUpdate::Reset();
                   DevicesComponent::Reset();
                   DefaultAlertGUI::s_AssetName = DefaultAlertGUI::c_assetName;
                   DefaultLoaderGUI::s_AssetName = DefaultLoaderGUI::c_assetName;
                   DefaultLoaderGUI::s_loadingCgName = DefaultLoaderGUI::c_loadingCgName;
                   DefaultLoaderGUI::isShowSplash = true;
                   DefaultLoaderGUI::isEnterGame = false;
                   Launcher::progressTextVisible = false;
                   Launcher::forceUpdate = false;
                   Launcher::launcherInitStime = 0;
                   LauncherJugglery::ContinueFun = nullptr;
               });
    return true;
}();

#include "client/launch/Launcher.h"

#include "client/assets/AssetBundleLoader.h"
#include "client/assets/AssetDownloadManager.h"
#include "client/assets/AssetManager.h"
#include "client/assets/AssetUtility.h"
#include "client/assets/GameLoaderOptions.h"
#include "client/assets/XShader.h"
#include "client/core/AssetDefine.h"
#include "client/core/LaunchMode.h"
#include "client/core/LocalCacheUtility.h"
#include "client/core/PlugManager.h"
#include "client/core/QualityManager.h"
#include "client/core/UpdateConst.h"
#include "client/core/XCamera.h"
#include "client/core/XConfig.h"
#include "client/core/XLogger.h"
#include "client/core/XUtility.h"
#include "client/gui/screen/XGUIManager.h"
#include "client/launch/DefaultAlertGUI.h"
#include "client/launch/DefaultLoaderGUI.h"
#include "client/launch/DevicesComponent.h"
#include "client/launch/LauncherJugglery.h"
#include "client/launch/LaunchUpdate.h"
#include "client/launch/UpdateUtility.h"
#include "client/platform/AndroidPermission.h"
#include "client/platform/GameEngine360.h"
#include "client/platform/GameSdkProxy.h"
#include "client/scene/scenes/XScene.h"
#include "client/scene/sound/AudioManager.h"
#include "client/scene/triggers/CameraRotateFarTrigger.h"
#include "client/scripts/LuaEnvironment.h"
#include "client/story/stage/XSInterfaceImpl.h"
#include "engine/assets/WebRequest.h"
#include "engine/device/Application.h"
#include "engine/device/AssetPackRequest.h"
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/io/Files.h"
#include "engine/io/Threads.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/tweening/Tweens.h"

using namespace AssetManagement;
using Pf = GameSdkData::PfGameState;

REGISTER(Launcher, Component)
{
    c.Static<&LaunchMode::assetBundleMode>("assetBundleMode");
    c.Static<&LaunchMode::assetBundleModeLocalCode>("assetBundleModeLocalCode");
    c.Static<&LaunchMode::assetRecordMode>("assetRecordMode");
    c.Static<&Launcher::progressTextVisible>("progressTextVisible");
    c.Static<&Launcher::forceUpdate>("forceUpdate");
    c.Static<&Launcher::launcherInitStime>("launcherInitStime");
    c.Field<&Launcher::checkUpdate>("checkUpdate");
    c.Field<&Launcher::getReaptNum>("getReaptNum");
}

Action<>& Launcher::onGameStart()
{
    static Action<> steps;
    return steps;
}

Action<>& Launcher::onGameEnd()
{
    static Action<> steps;
    return steps;
}

namespace
{
constexpr double c_audioPatience = 15; ///< seconds of game time
} // namespace

void Launcher::Start()
{
    StartRoutine(StartGame());
}

Ref<Routine> Launcher::StartGame()
{
    LaunchMode::assetBundleMode = true;
    for (const char* video : {DefaultLoaderGUI::c_loadingCgName, "zc_quenx.mp4"})
        StartRoutine(PreheatFixLaunchVideo(video));
    const Ref<XConfig> config = XConfig::ReadConfigAtFile();
    if (!config)
    {
        StartRoutine(GiveUp(XConfig::c_Path()));
        co_return;
    }
    StartServices();

    if (!config->m_SDKPattern)
    {
        GameSdkData::sdCardPermission = true;
        ContinueStart();
        co_return;
    }
    if (!config->m_NewSDKVerify)
    {
        while (ChannelSdk::isThere() && !GameSdkData::IsSdkInitEnd())
            co_await NextFrame();
        XLogger::INFO("launcher 已完成SDK初始化！！！");
    }
    AndroidPermission::RequestPermissions();
    LauncherJugglery::ContinueFun = {this, &Launcher::ContinueStart};
    LauncherJugglery::Open();
    Add("XUISafeAreaAdapter");
}

void Launcher::StartServices()
{
    InitPlatformProfiler();
    UpdateUtility::SetMonitorInfo(1);
    RegisterApplicationQuitStatus();
    AssetManager::Instance()->Initialize(New<GameLoaderOptions>());
    LuaEnvironment::CreateLuaEnv();
    XGUIManager::Instance()->Initialize();
    XLogger::INFO("Launcher 游戏启动！！！！");
    XLogger::s_MainThreadId = Threads::Number();
    Scenes::Persist(sceneObject());

    Screen::settings.sleepTimeout = Screen::c_neverSleep;
    Screen::settings.textureLimit = 0;
    Screen::settings.verticalSync = 0;
    Clock::setTargetFrameRate(30);
    LaunchUpdate::LogEnabled = false;
    AssetManager::LogEnabled = false;
    AssetDownloadManager::LogEnabled = true;
    GameSdkProxy::instance();
}

void Launcher::InitPlatformProfiler()
{
    const XConfig& config = *XConfig::s_DefaultConfig;
    if ((Device::facts.developmentBuild && !config.m_NoXProfilerUsed) || config.m_UseTestUrl)
        Add("XProfiler");
}

void Launcher::Add(std::string_view kind)
{
    const Class* found = Class::Find(kind);
    if (found && !sceneObject()->GetComponent(*found))
        sceneObject()->AddComponent(*found);
}

Ref<Routine> Launcher::PreheatFixLaunchVideo(std::string name)
{
    const std::string copy = AssetDefine::persistentDataPath() + "/" + name;
    const std::string shipped = AssetDefine::streamingAssetsPath() + "/" + name;
    // A newer package may bring another one.
    if (Files::Exists(copy) && Files::Size(copy).ValueOr(0) == Files::Size(shipped).ValueOr(0))
        co_return;
    Ref<WebRequest> request = WebRequest::Get(shipped)->Send();
    co_await request;
    std::string error = request->error();
    if (error.empty())
    {
        const Files::Privilege own;
        error = Files::Write(copy, request->data()).error();
    }
    if (error.empty())
        XLogger::INFO_Format("ready video: {0} ", name);
    else
        XLogger::ERROR_Format("PreheatFixLaunchVideo: {0}  {1}", name, error);
}

Ref<Routine> Launcher::LoadAssetBundlesFromAssetPacksIn()
{
    constexpr const char* c_pack = "pack";
    Ref<AssetPackRequest> request = AssetPackRequest::Start(c_pack);
    co_await request;
    // Also a failed one: it ends those who wait for its bundles.
    AssetBundleLoader::s_playAssetPackRequest = request;
    if (request->error() != AssetPackRequest::None)
    {
        XLogger::ERROR_Format("Couldn't load bundle {0} : {1}", c_pack, request->error());
        co_return;
    }
    XLogger::INFO("LoadAssetBundlesFromAssetPacksIn ");
    XLogger::INFO("LoadAssetBundlesFromAssetPacksIn complete");
}

void Launcher::ContinueStart()
{
    LauncherJugglery::Destroy();
    Add("DevicesComponent");
    Add("ScreenOrientationComponent");
    const std::int32_t unsupported = XUtility::IsSupportsASTC();
    if (unsupported == -1)
        XLogger::INFO_Format("IsSupportsASTC : {0}", unsupported);
    else
        XLogger::ERROR_Format("IsSupportsASTC : {0}", unsupported);
    if (XUtility::IsSupportsHDR())
        XLogger::INFO_Format("IsSupportsHDR : {0}", true);
    else
        XLogger::ERROR_Format("IsSupportsHDR : {0}", false);
    InitTempCamera();
    DefaultLoaderGUI::Open();
    XLogger::INFO("DefaultLoaderGUI.Open end");
    const XConfig& config = *XConfig::s_DefaultConfig;
    if (config.m_usePAD)
    {
        XLogger::INFO("start load PAD.........");
        StartRoutine(LoadAssetBundlesFromAssetPacksIn());
    }
    XGUIManager::Instance()->destorySplashImg(true);
    if (config.m_GetUrlByPHP)
    {
        GetUrlByPHP();
        return;
    }
    PlugManager::Instance()->InitBugly();
    StartCheckUpdate();
}

void Launcher::InitTempCamera()
{
    SceneObject::Make("TempCamera")->AddComponent<Camera>();
}

void Launcher::StartCheckUpdate()
{
    DefaultLoaderGUI::SetSliderState(!GameSdkData::IsIosVerify());
    InitSDK();
    auto* update = sceneObject()->AddComponent<LaunchUpdate>();
    update->p_IsCheckUpdate = checkUpdate;
    update->onUpdateComplete = {this, &Launcher::OnUpdateComplete};
}

void Launcher::InitSDK()
{
    GameSdkProxy::IsInitCj360SDK();
}

void Launcher::OnUpdateComplete()
{
    DefaultLoaderGUI::PauseVideo();
    DefaultLoaderGUI::SetProgress(1, 0.1f);
    StartRoutine(OnUpdateCompleteInitGame());
}

Ref<Routine> Launcher::OnUpdateCompleteInitGame()
{
    DefaultLoaderGUI::SetContenText(UpdateConst::GetLanguage(11008));
    launcherInitStime = static_cast<float>(Clock::realTime());
    SetProgress(0, "InitAudioManager");
    co_await NextFrame();

    SetProgress(0.95f, {}, 10);
    const Ref<GameLoaderOptions> options(
        &dynamic_cast<GameLoaderOptions&>(AssetManager::Instance()->options()));
    StartRoutine(options->InitLoaderOptions());
    while (options->initProgress < 1)
        co_await NextFrame();

    UpdateUtility::SetMonitorInfo(10);
    sceneObject()->AddComponent<LuaEnvironment>();
    XLogger::INFO("Init AudioManager");
    StartRoutine(AudioManager::Init());
    XLogger::INFO("InitShaders");
    sceneObject()->AddComponent<XShader>();
    AssetUtility::PreLoadAsset("GUI_Login_View.prefab");
    const double start = Clock::gameTime();
    while (!AudioManager::isInitSuccessful)
    {
        if (Clock::gameTime() - start > c_audioPatience)
        {
            DefaultAlertGUI::Open({}, UpdateConst::GetLanguage(12000));
            co_return;
        }
        co_await NextFrame();
    }

    StartScripts();
    while (LuaEnvironment::Instance()->initProgress < 10)
    {
        const std::string& error = LuaEnvironment::Instance()->startError();
        if (!error.empty())
        {
            StartRoutine(GiveUp(error.substr(0, error.find('\n'))));
            co_return;
        }
        co_await NextFrame();
    }

    UpdateUtility::SetMonitorInfo(11);
    SetProgress(1, LuaEnvironment::Instance()->initProgressText, 5);
    DefaultLoaderGUI::SetSliderOnCompleteAction(&DefaultLoaderGUI::Close);

    GameSdkProxy* sdk = GameSdkProxy::instance();
    if (GameSdkData::IsPfState(Pf::CJ360) && sdk->onLoginEvent)
    {
        const std::string id = sdk->login.GetPhpUID().value_or("");
        XLogger::INFO("call lua login " + id + "___");
        sdk->onLoginEvent(id, "");
    }
}

void Launcher::StartScripts()
{
    XSInterface::gameInterface = New<XSInterfaceImpl>();
    onGameStart().Raise();
    AssetManager::Instance()->gcAfterAction.Add(
        []
        {
            if (LuaEnvironment::Instance())
                LuaEnvironment::Instance()->GC();
        });
    Add("WeatherManager");
    XCamera::Initialize();
    DefaultLoaderGUI::isEnterGame = true;
    XLogger::INFO("LuaMain");
    LuaEnvironment::Instance()->LuaMain();
}

void Launcher::SetProgress(float v, const std::string& desc, float time)
{
    if (time <= 0)
        time = v < 0.01f ? 0 : 0.5f;
    DefaultLoaderGUI::SetProgress(v, time);
    if (progressTextVisible && !desc.empty())
        DefaultLoaderGUI::SetContenText(desc);
}

Ref<Routine> Launcher::GiveUp(std::string reason)
{
    // Before the interface has started, nothing could be pressed.
    if (!XGUIManager::Instance()->eventSystem)
        XGUIManager::Instance()->Initialize();
    const std::string text = Format(UpdateConst::GetLanguage(11306), reason);
    DefaultAlertGUI* alert = DefaultAlertGUI::Open({}, text, UpdateConst::GetLanguage(13009), {},
                                                   DefaultAlertGUI::ButtonOpt::Sure);
    if (!alert->isOpen)
        co_return;
    co_await alert->Wait();
    Application::End(1);
}

void Launcher::RegisterApplicationQuitStatus()
{
    const bool asksScripts = GameSdkData::IsPfState(Pf::QQ) || GameSdkData::IsPfState(Pf::QZFlash) ||
                             GameSdkData::IsPfState(Pf::QZPC);
    LocalCacheUtility::SaveInt(GameSdkProxy::CLOSEKEY, asksScripts ? 0 : 1);
}

void Launcher::OnQuit()
{
    Application::AddQuitFilter({this, &Launcher::AllowQuit});
}

bool Launcher::AllowQuit()
{
    GameSdkProxy* sdk = GameSdkProxy::instance();
    if (LocalCacheUtility::GetInt(GameSdkProxy::CLOSEKEY) != 1)
    {
        sdk->onAppEixtEvent();
        return false;
    }
    if (GameSdkData::IsPfState(Pf::QQ))
        sdk->link.CloseSorket();
    else if (GameSdkData::IsPfState(Pf::CJ360))
        GameEngine360::GameEngine_Release_f(std::exchange(GameSdkData::cj360NativeObject.stored(), 0));
    return true;
}

void Launcher::OnDestroy()
{
    Application::RemoveQuitFilter({this, &Launcher::AllowQuit});
    Tweens::KillAll();
    XScene::ClearCallbacks();
    QualityManager::ClearCallbacks();
    CameraRotateFarTrigger::SetGameCameraRotate = nullptr;
    CameraRotateFarTrigger::GameCamera = nullptr;
    onGameEnd().Raise();
}

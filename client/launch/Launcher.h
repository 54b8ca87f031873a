#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Component.h"
#include "engine/objects/Routine.h"
#include "engine/objects/State.h"

#include <nlohmann/json_fwd.hpp>

/// Turns the first, nearly empty scene into the running game: configuration, assets, scripts' state, interface, SDK,
/// loading screen, content update, and then the scripts' main part. Once a process.
class Launcher : public Component
{
    REGISTERED(Launcher)

public:
    static inline State<bool> progressTextVisible = false; ///< names the steps on the loading screen
    static inline State<bool> forceUpdate = false;         ///< the web back end wants this version replaced
    static inline State<float> launcherInitStime = 0;      ///< real time at which the content was up to date

    bool checkUpdate = true;      ///< else the content is taken as it is
    std::int32_t getReaptNum = 0; ///< version queries that failed since the last good one

    // What higher subsystems add in a static initialiser, to be called at each start.

    /// Assets, sound and shaders are on their way; the scripts' main part starts next.
    static Action<>& onGameStart();
    /// The launcher ends: callbacks into the scripts must go.
    static Action<>& onGameEnd();

protected:
    void Start() override;
    void OnQuit() override;
    void OnDestroy() override;

private:
    Ref<Routine> StartGame();
    void StartServices();
    void InitPlatformProfiler();
    void RegisterApplicationQuitStatus();
    bool AllowQuit();
    Ref<Routine> PreheatFixLaunchVideo(std::string name);
    Ref<Routine> LoadAssetBundlesFromAssetPacksIn();
    void ContinueStart();
    void InitTempCamera();
    void StartCheckUpdate();
    void InitSDK();
    void OnUpdateComplete();
    Ref<Routine> OnUpdateCompleteInitGame();
    void StartScripts();
    void SetProgress(float v, const std::string& desc = {}, float time = 0);
    /// Adds a component by its name, unless it is there or this client has no such class.
    void Add(std::string_view kind);
    /// Tells the player why there will be no game; only the way out is left.
    Ref<Routine> GiveUp(std::string reason);

    // In LauncherVersionQuery.cpp.

    /// Asks the web back end for the content servers, until it tells.
    void GetUrlByPHP();
    Ref<Routine> DoGetPHP();
    /// False when the reply is of no use.
    bool TakeVersion(const nlohmann::json& data);
    void GetPHPFaild();
    Ref<Routine> NextFrameCall();
    Ref<Routine> ShowAlert();
};

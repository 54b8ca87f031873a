#pragma once

#include "client/gui_extra/XVideoPlayer.h"

/// The loading screen in front of everything, from the launcher's first step until the scripts have started; they
/// open it again later. It is driven by its static operations only; all of them may be called while it is closed.
class DefaultLoaderGUI : public Component
{
    REGISTERED(DefaultLoaderGUI)

public:
    static std::string s_loadingCgName; ///< the loading video
    static bool isEnterGame;            ///< the scripts' main part is starting or has started

    static void Open(Action<> initAction = {});
    static void Close();
    /// From 0 to 1, within so many seconds.
    static void SetProgress(float v, float time = 0.1f);
    static void SetContenText(const std::string& content);
    static void SetVerText(const std::string& content);
    static void SetDescText(const std::string& content);
    static void SetText(const std::string& textPath, const std::string& content);
    static void SetSliderState(bool active);
    static void PlayVideo(const std::string& fileName, bool isLoop = true,
                          XVideoPlayer::PathType pathType = XVideoPlayer::PathType::StreamingAssetsFolder);
    static void PauseVideo();
    static void SetSliderOnCompleteAction(Action<> action);
    static void SetSliderUpdateAction(Action<float> action);
    static bool GetIsInit();
};

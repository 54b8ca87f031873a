#pragma once

#include "client/assets/HeldAsset.h"
#include "client/gui/views/XVideoPlayer.h"
#include "client/launch/LaunchView.h"
#include "engine/objects/State.h"

class Camera;
class Image;
class Slider;
class Sprite;
class Text;
class Tween;

/// The loading screen in front of everything, from the launcher's first step until the scripts have started; they
/// open it again later. It is driven by its static operations only; all of them may be called while it is closed.
class DefaultLoaderGUI : public Component
{
    REGISTERED(DefaultLoaderGUI)

public:
    static constexpr const char* c_assetName = "load_background";
    static constexpr const char* c_loadingCgName = "loadingCg.mp4";
    static inline State<std::string> s_AssetName = c_assetName;         ///< of the view's bundle
    static inline State<std::string> s_loadingCgName = c_loadingCgName; ///< the loading video
    static inline State<bool> isShowSplash = true;                      ///< for scripts
    static inline State<bool> isEnterGame = false; ///< the scripts' main part is starting or has started

    /// Made at its first use.
    static DefaultLoaderGUI* Instance();

    static void Open(Action<> initAction = {});
    static void Close();
    /// From 0 to 1, within so many seconds.
    static void SetProgress(float v, float time = 0.1f);
    static void SetContenText(const std::string& content);
    static void SetVerText(const std::string& content);
    static void SetDescText(const std::string& content);
    static void SetText(const std::string& textPath, const std::string& content);
    /// Shows or hides the bar with its texts.
    static void SetSliderState(bool active);
    static void PlayVideo(const std::string& fileName, bool isLoop = true,
                          XVideoPlayer::PathType pathType = XVideoPlayer::PathType::StreamingAssetsFolder);
    static void PauseVideo();
    /// Once, when the bar has reached the end of a movement.
    static void SetSliderOnCompleteAction(Action<> action);
    static void SetSliderUpdateAction(Action<float> action);
    static bool GetIsInit();
    static bool isLoadComplete();

    // Both choose what the next opening shows, and call back when that has loaded.

    /// A background with its titles, by their common name. `tran` is the place of the second picture, "x,y".
    static void SetImgBg(const std::string& name, const std::string& tran, Action<> onComplete);
    /// Pictures that follow each other once the game has been entered.
    static void SetImgBgGroup(const std::vector<std::string>& names, Action<> onComplete);

    Action<> SliderDOValueOnCompleteAction;
    Action<float /*progress*/> SliderDOValueUpdateAction;

private:
    using Picture = AssetManagement::HeldAsset<Sprite>;
    /// A picture chosen by the scripts: the end of its name, and where it waits for the view.
    struct Slot
    {
        const char* ending;
        Picture DefaultLoaderGUI::*sprite;
    };
    static const std::array<Slot, 6> c_slots;

    bool isOpen() const { return m_view.object != nullptr; }
    void Load();
    void Bind();
    void AddVideoPlayer();
    void Unload();

    void ShowCounter();
    void OnBarMoved();
    void OnBarArrived();
    void OnVideoReady();

    // In DefaultLoaderPictures.cpp.

    void ShowChosenPictures();
    void StartSlideshow();
    /// Gives back what was taken from the asset cache, once no view can show it any more.
    void Release(Picture& picture);
    void ReleaseChosenPictures();
    void ReleaseGroup();
    void PlaceSecondPicture();
    Ref<Routine> LoadChosenPictures(std::string name);
    Ref<Routine> LoadGroup(std::vector<std::string> names, Action<> onComplete);
    Ref<Routine> ShowPackagePictures(std::vector<std::string> names);
    Ref<Routine> ShowPackageTitles(std::vector<std::string> names);
    void ShowNextOfGroup();

    static inline State<Ref<DefaultLoaderGUI>> s_DefaultLoaderGUI;

    LaunchView m_view;
    bool isInit = false; ///< the view is bound
    Ref<Slider> progressSlider;
    Ref<Text> progressText;
    Ref<Text> contentText;
    Ref<Text> verText;
    Ref<Text> descText;
    Ref<Camera> m_Camera;
    Ref<Image> m_image;  ///< the background
    Ref<Tween> m_reveal; ///< of the video behind it
    Ref<Image> m_image2; ///< a second picture on it
    Ref<Image> m_imageTitle;
    Ref<Image> m_imageTitle2; ///< in the centre
    Ref<Image> m_imageTitle3; ///< on the right
    Ref<Image> m_imageTitle4; ///< in the upper left corner
    Ref<XVideoPlayer> m_videoplayer;

    std::string spriteAssetName; ///< "default" for no pictures of its own
    std::string tran;
    Picture curTitleSprite;
    Picture curNamedesSprite;
    Picture curSprite;
    Picture curCenterSprite;
    Picture curRightSprite;
    Picture curLeftTopSprite;
    Action<> onComplete; ///< of the chosen pictures

    std::vector<Picture> m_ABHeadTailImgs; ///< the group
    std::vector<Picture> m_released;       ///< still shown, perhaps
    std::int32_t m_timerId = -1;
    std::int32_t m_playIndex = -1;
};

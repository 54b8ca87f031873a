#pragma once

#include "engine/media/VideoPlayer.h"
#include "engine/objects/Action.h"

class RawImage;
class Tween;

/// Plays a video from the package or a content bundle, full-screen behind the user interface or in a rectangle.
class XVideoPlayer : public Component
{
    REGISTERED(XVideoPlayer)

public:
    enum class PathType : std::int32_t
    {
        StreamingAssetsFolder = 0, ///< files in the persistent data folder have priority
        PersistentDataFolder = 1,  ///< not supported yet
        AssetBundle = 2
    };
    enum class SizeMode : std::int32_t
    {
        FullScreen = 0,
        WindowSize = 1
    };

    Action<> onReady;  ///< called when the video starts
    Action<> onFinish; ///< called at the end of each loop
    Action<> onError;
    bool isLoop = false;
    bool isAutoPlay = true; ///< stored, but not used
    PathType pathType = PathType::StreamingAssetsFolder;
    RenderFormat renderTextureFormat = RenderFormat::Rgb565; ///< for the texture of the rectangle
    float floatClearColorChangeSpeed = 0;                    ///< duration of fading out, in seconds
    float floatBackColorChangeSpeed = 2;                     ///< duration of fading in, in seconds

    /// Created at the first use, which may be before it is shown.
    VideoPlayer* videoPlayer();
    void setVideoPlayer(Ref<VideoPlayer> player) { m_VideoPlayer = std::move(player); }
    /// Rectangle for the video.
    RawImage* rawImage() const;
    void setRawImage(Ref<RawImage> image);
    /// Whether the rectangle fades when the video changes.
    bool isFade() const { return m_isFade; }
    void setIsFade(bool isFade) { m_isFade = isFade; }
    const std::string& fileName() const { return m_FilePath; }
    void setFileName(const std::string& name);

    void PlayerPlay();
    void PlayerPause();
    void SetVolume(float volume = 1);
    void SetSizeMode(SizeMode mode = SizeMode::FullScreen);
    void FadeToClear();
    void FadeToBlack();
    void RefreshFade(bool isClear);
    void RefreshSource();

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    void PlayFile();
    Ref<Routine> PlayFromBundle(std::string assetName);
    void Fade(Color color, float seconds);
    void OnStarted(VideoPlayer*);
    void OnEndReached(VideoPlayer*);
    void OnPlayerError(VideoPlayer*, std::string message);

    Ref<VideoPlayer> m_VideoPlayer;
    bool m_hadPlayer = false;
    std::string m_FilePath;
    std::string lastFileName;
    Ref<RawImage> m_RawImage;
    Ref<RenderTexture> m_RenderTexture;
    Ref<Camera> m_camera; ///< full-screen camera, while a rectangle is used
    Ref<Tween> m_fade;
    bool m_isFade = false;
};

ENUMERATION(XVideoPlayer::PathType)
ENUMERATION(XVideoPlayer::SizeMode)

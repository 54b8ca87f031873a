#pragma once

#include "engine/media/VideoPlayer.h"
#include "engine/objects/Action.h"

class RawImage;
class Tween;

/// Plays one video of the package or of a content bundle: behind all that the interface's camera draws, or in a
/// window of the interface.
class XVideoPlayer : public Component
{
    REGISTERED(XVideoPlayer)

public:
    enum class PathType : std::int32_t
    {
        StreamingAssetsFolder = 0, ///< a file of that name in the persistent data folder comes first
        PersistentDataFolder = 1,  ///< plays nothing yet
        AssetBundle = 2
    };
    enum class SizeMode : std::int32_t
    {
        FullScreen = 0,
        WindowSize = 1
    };

    Action<> onReady;  ///< the video starts
    Action<> onFinish; ///< at the end of each pass
    Action<> onError;
    bool isLoop = false;
    bool isAutoPlay = true; ///< stored only
    PathType pathType = PathType::StreamingAssetsFolder;
    RenderFormat renderTextureFormat = RenderFormat::Rgb565; ///< of the window's texture
    float floatClearColorChangeSpeed = 0;                    ///< seconds of the window's fade out
    float floatBackColorChangeSpeed = 2;                     ///< seconds of the window's fade in

    VideoPlayer* videoPlayer() const { return m_VideoPlayer; }
    void setVideoPlayer(Ref<VideoPlayer> player) { m_VideoPlayer = std::move(player); }
    /// The window.
    RawImage* rawImage() const;
    void setRawImage(Ref<RawImage> image);
    /// Whether the window fades when the video changes.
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
    std::string m_FilePath;
    std::string lastFileName;
    Ref<RawImage> m_RawImage;
    Ref<RenderTexture> m_RenderTexture;
    Ref<Camera> m_camera; ///< that shows it full screen, while a window does
    Ref<Tween> m_fade;
    bool m_isFade = false;
};

ENUMERATION(XVideoPlayer::PathType)
ENUMERATION(XVideoPlayer::SizeMode)

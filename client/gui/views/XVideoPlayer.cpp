/*
 * Plays a video chosen by file name and path type through an engine VideoPlayer, and passes the
 * player's events on as onReady, onFinish and onError. A new name or enabling the component leads
 * to RefreshSource, which fades the picture out, ends earlier routines and then picks the source.
 * Files get their address directly in PlayFile, while bundle videos go through the routine
 * PlayFromBundle, which writes them to a file first. SetSizeMode is independent of the source: it
 * switches the player's output between a camera and a render texture shown by the raw image, which
 * is also the target of the fades.
 */
#include "client/gui/views/XVideoPlayer.h"

#include "client/assets/AssetUtility.h"
#include "client/assets/HeldAsset.h"
#include "client/core/AssetDefine.h"
#include "client/core/EngineExtension.h"
#include "client/core/XCamera.h"
#include "client/core/XLogger.h"
#include "engine/assets/AssetNames.h"
#include "engine/assets/TextAsset.h"
#include "engine/io/Files.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/rendering/device/Graphics.h"
#include "engine/tweening/Tweens.h"
#include "engine/ui/RawImage.h"

using AssetManagement::AssetDefine;
using AssetManagement::AssetUtility;

REGISTER_ENUM(XVideoPlayer::PathType)
{
    c.Value("StreamingAssetsFolder", XVideoPlayer::PathType::StreamingAssetsFolder);
    c.Value("PersistentDataFolder", XVideoPlayer::PathType::PersistentDataFolder);
    c.Value("AssetBundle", XVideoPlayer::PathType::AssetBundle);
}

REGISTER_ENUM(XVideoPlayer::SizeMode)
{
    c.Value("FullScreen", XVideoPlayer::SizeMode::FullScreen);
    c.Value("WindowSize", XVideoPlayer::SizeMode::WindowSize);
}

REGISTER(XVideoPlayer, Component)
{
    c.Callback<&XVideoPlayer::onReady>("onReady");
    c.Callback<&XVideoPlayer::onFinish>("onFinish");
    c.Callback<&XVideoPlayer::onError>("onError");
    c.Field<&XVideoPlayer::isLoop>("isLoop");
    c.Field<&XVideoPlayer::isAutoPlay>("isAutoPlay");
    c.Property<&XVideoPlayer::videoPlayer, &XVideoPlayer::setVideoPlayer>("videoPlayer");
    c.Field<&XVideoPlayer::m_FilePath>("m_FilePath", Marks::Content);
    c.Property<&XVideoPlayer::fileName, &XVideoPlayer::setFileName>("fileName");
    c.Field<&XVideoPlayer::lastFileName>("lastFileName", Marks::Read);
    c.Field<&XVideoPlayer::pathType>("pathType");
    c.Field<&XVideoPlayer::renderTextureFormat>("renderTextureFormat");
    c.Field<&XVideoPlayer::m_RawImage>("m_RawImage", Marks::Content);
    c.Property<&XVideoPlayer::rawImage, &XVideoPlayer::setRawImage>("rawImage");
    c.Field<&XVideoPlayer::floatClearColorChangeSpeed>("floatClearColorChangeSpeed");
    c.Field<&XVideoPlayer::floatBackColorChangeSpeed>("floatBackColorChangeSpeed");
    c.Field<&XVideoPlayer::m_isFade>("m_isFade", Marks::Content);
    c.Property<&XVideoPlayer::isFade, &XVideoPlayer::setIsFade>("isFade");
    c.Operation<&XVideoPlayer::PlayerPlay>("PlayerPlay");
    c.Operation<&XVideoPlayer::PlayerPause>("PlayerPause");
    // The default values here must match those of the declarations: 1 for the volume, and 0, which
    // is FullScreen, for the size mode.
    c.Operation<&XVideoPlayer::SetVolume>("SetVolume", {1.0});
    c.Operation<&XVideoPlayer::SetSizeMode>("SetSizeMode", {std::int64_t(0)});
    c.Operation<&XVideoPlayer::FadeToClear>("FadeToClear");
    c.Operation<&XVideoPlayer::FadeToBlack>("FadeToBlack");
    c.Operation<&XVideoPlayer::RefreshFade>("RefreshFade");
    c.Operation<&XVideoPlayer::RefreshSource>("RefreshSource");
}

namespace
{
/// The hash comes from a downloaded list and becomes part of a file name.
bool IsDigest(std::string_view text)
{
    // An empty text needs its own test, since the search finds no wrong character in it. Slashes
    // and dots are refused too, so the hash cannot lead to another folder.
    return !text.empty() && text.find_first_not_of("0123456789abcdefABCDEF") == std::string_view::npos;
}

/// Later starts play it again, so that scripts must not write there.
Result<void> Keep(const std::string& path, ByteView film)
{
    // Held until the function returns, so it covers both the folders and the file. When the
    // folders cannot be made, nothing is written and that failure is returned.
    const Files::Privilege own;
    const Result<void> made = Files::CreateFoldersFor(path);
    return made ? Files::Write(path, film) : made;
}
} // namespace

void XVideoPlayer::OnCreate()
{
    if (Transform* parent = transform()->parent())
        EngineExtension::SetLayer(*transform(), parent->sceneObject()->layer(), true);
    videoPlayer();
}

VideoPlayer* XVideoPlayer::videoPlayer()
{
    // The flag lets the set-up below run once, so the listeners are not added again by later
    // calls. Those return whatever player is stored at that time.
    if (std::exchange(m_hadPlayer, true))
        return m_VideoPlayer;
    // A player assigned before the first call is kept and gets the same camera and listeners as a
    // new one.
    if (!m_VideoPlayer)
        m_VideoPlayer = EngineExtension::TryAddComponent<VideoPlayer>(*sceneObject());
    m_VideoPlayer->setTargetCamera(XCamera::guiCamera());
    m_VideoPlayer->onStarted.Add(this, &XVideoPlayer::OnStarted);
    m_VideoPlayer->onEndReached.Add(this, &XVideoPlayer::OnEndReached);
    m_VideoPlayer->onError.Add(this, &XVideoPlayer::OnPlayerError);
    return m_VideoPlayer;
}

void XVideoPlayer::OnEnable()
{
    // Comes before RefreshSource, which turns the player off again when there is no file name.
    if (m_VideoPlayer)
        m_VideoPlayer->setEnabled(true);
    RefreshSource();
}

void XVideoPlayer::OnDisable()
{
    if (m_VideoPlayer)
        m_VideoPlayer->setEnabled(false);
}

void XVideoPlayer::OnDestroy()
{
    // Set only after SetSizeMode has shown the video in the rectangle; a temporary texture has to
    // be given back by its user.
    if (m_RenderTexture)
        RenderTexture::ReleaseTemporary(m_RenderTexture);
    onReady.Clear();
    onFinish.Clear();
    onError.Clear();
}

RawImage* XVideoPlayer::rawImage() const
{
    return m_RawImage;
}

void XVideoPlayer::setRawImage(Ref<RawImage> image)
{
    m_RawImage = std::move(image);
}

void XVideoPlayer::setFileName(const std::string& name)
{
    // Setting the current name again does not restart the video; RefreshSource does that.
    if (name == m_FilePath)
        return;
    // After "a.mp4" and then "b.mp4", lastFileName is "a.mp4".
    lastFileName = std::exchange(m_FilePath, name);
    RefreshSource();
}

void XVideoPlayer::RefreshSource()
{
    RefreshFade(true);
    // Ends a bundle load for an earlier name, which could otherwise finish later and replace the
    // address of the newer video.
    StopAllRoutines();
    if (!m_VideoPlayer)
        return;
    // Copied at each refresh, so a change of isLoop has no effect on the player until the next
    // one.
    m_VideoPlayer->loop = isLoop;
    if (pathType == PathType::PersistentDataFolder)
        return XLogger::DEBUG("XVideoPlayer.RefreshSource: 暂未实现扩展目录加载");
    // Bundles store videos as byte assets, so "intro.mp4" is requested as "intro.bytes". Without a
    // name the player is turned off, so that the previous video does not go on.
    if (m_FilePath.empty())
        m_VideoPlayer->setEnabled(false);
    else if (pathType == PathType::StreamingAssetsFolder)
        PlayFile();
    else if (isActiveAndEnabled()) // otherwise it is loaded when this is enabled
        StartRoutine(PlayFromBundle(std::string(WithoutExtension(m_FilePath)) + ".bytes"));
}

void XVideoPlayer::PlayFile()
{
    Result<std::string> path = Files::Join(AssetDefine::persistentDataPath(), m_FilePath);
    // A file in the persistent data folder replaces the packaged one with the same name. For the
    // packaged path, only the joining is checked here, not whether the file exists.
    if (path && Files::Exists(*path))
        XLogger::INFO("播放persistentDataPath视频" + *path);
    else if (path = Files::Join(AssetDefine::streamingAssetsPath(), m_FilePath); path)
        XLogger::INFO(*path);
    else
    {
        // Reached when the name cannot be joined to the streaming folder either; path then holds
        // the failure of that second attempt.
        m_VideoPlayer->setEnabled(false);
        Log::Error(path.error());
        return onError.Raise();
    }
    m_VideoPlayer->setAddress(*path);
    m_VideoPlayer->setEnabled(true);
}

/// The player needs a file, so the video is written to one, once for each version of its bundle.
Ref<Routine> XVideoPlayer::PlayFromBundle(std::string assetName)
{
    // The digest is the file name, so changed content gets a new file instead of reusing an old
    // one. With the digest "3fa9", the file is "3fa9.mp4" in the temporary video folder.
    const std::string digest = AssetUtility::GetAssetMD5(assetName);
    const std::string path = AssetDefine::TempVideoPath() + digest + ".mp4";
    // The digest is tested first, so a malformed one never reaches the file system. The asset is
    // then still loaded, but ends in the error below.
    if (!IsDigest(digest) || !Files::Exists(path))
    {
        Ref<AssetManagement::AssetInternalLoader> loader = AssetUtility::LoadAsset<TextAsset>(assetName);
        if (!loader)
        {
            XLogger::ERROR_Format("asset is null {0}", assetName);
            onError.Raise();
            co_return;
        }
        // The routine gives up control here once per frame, and RefreshSource may stop it at this
        // point.
        while (!loader->IsDone())
            co_await NextFrame();
        if (!loader->Error().empty())
        {
            Log::Error(loader->Error());
            co_return;
        }
        const auto video = AssetManagement::HeldAsset<TextAsset>::Of(*loader);
        // Starts as a failure and is replaced only when there is a video and a valid digest. A
        // missing video, a bad digest and a failed write thus share one error path.
        Result<void> written = Failure{assetName + " is no video in a bundle with a digest"};
        if (video && IsDigest(digest))
            written = Keep(path, video->bytes());
        if (!written)
        {
            Log::Error(written.error());
            onError.Raise();
            co_return;
        }
    }
    RefreshFade(false);
    // Several frames may have passed since RefreshSource tested the player.
    if (!m_VideoPlayer)
        co_return;
    m_VideoPlayer->setAddress(path);
    m_VideoPlayer->setEnabled(true);
}

void XVideoPlayer::PlayerPlay()
{
    // Creates the player when needed, as SetVolume and SetSizeMode do. Pausing does not, since a
    // new player has nothing to pause.
    if (videoPlayer())
        m_VideoPlayer->Play();
}

void XVideoPlayer::PlayerPause()
{
    if (m_VideoPlayer)
        m_VideoPlayer->Pause();
}

void XVideoPlayer::SetVolume(float volume)
{
    if (videoPlayer())
        m_VideoPlayer->SetVolume(0, volume);
}

void XVideoPlayer::SetSizeMode(SizeMode mode)
{
    if (!videoPlayer())
        return;
    // Window mode sets the player's camera to null, so the camera is remembered before. A second
    // switch to window mode finds null and keeps the remembered one, which FullScreen then
    // restores.
    if (Camera* camera = m_VideoPlayer->targetCamera())
        m_camera = camera;
    if (mode == SizeMode::FullScreen)
    {
        m_VideoPlayer->targetTexture = nullptr;
        return m_VideoPlayer->setTargetCamera(m_camera);
    }
    // Made at the first switch to window mode and kept for later ones, even while the video is
    // full-screen.
    if (!m_RenderTexture && m_RawImage)
    {
        m_RawImage->sceneObject()->SetActive(true);
        const Vector2 size = m_RawImage->rectTransform()->rect().size();
        // The size is that of the rectangle at this moment, with fractions cut off: 640.7 by 360.2
        // gives 640 by 360.
        m_RenderTexture = RenderTexture::GetTemporary({.width = static_cast<int>(size.x),
                                                       .height = static_cast<int>(size.y),
                                                       .format = renderTextureFormat});
        Graphics::Clear(m_RenderTexture, c_clear); // may still contain the last image of another user
        m_RawImage->setTexture(m_RenderTexture);
    }
    m_VideoPlayer->targetTexture = m_RenderTexture;
    m_VideoPlayer->setTargetCamera(nullptr);
}

void XVideoPlayer::FadeToClear()
{
    if (m_isFade)
        Fade(c_clear, floatClearColorChangeSpeed);
}

void XVideoPlayer::FadeToBlack()
{
    // The target is white, not black: this is the fading in that RefreshFade(false) starts once a
    // bundle video has its file. Unlike FadeToClear, it does not test m_isFade, so a direct call
    // fades in any case.
    Fade(c_white, floatBackColorChangeSpeed);
}

void XVideoPlayer::RefreshFade(bool isClear)
{
    if (!m_isFade)
        return;
    if (isClear)
        FadeToClear();
    else
        FadeToBlack();
}

// With the default durations, fading out takes 0 seconds and sets the colour directly, while
// fading in runs as a tween of 2 seconds.
void XVideoPlayer::Fade(Color color, float seconds)
{
    if (!m_RawImage)
        return;
    // Fading out and in must not change the colour at the same time.
    if (m_fade)
        m_fade->Kill();
    // At once, so that fading in may start in the same frame.
    if (seconds <= 0)
        return m_RawImage->setColor(color);
    m_fade = Tweens::Color(*m_RawImage, color, seconds);
}

void XVideoPlayer::OnStarted(VideoPlayer*)
{
    XLogger::INFO("prepareCompleted！！！！");
    onReady.Raise();
}

void XVideoPlayer::OnEndReached(VideoPlayer*)
{
    onFinish.Raise();
}

void XVideoPlayer::OnPlayerError(VideoPlayer*, std::string message)
{
    if (!onError)
        return;
    // The message goes to the log only; listeners of onError get no text.
    XLogger::ERROR_Format("XVideoPlayer::videoplayer. err = {0}", message);
    onError.Raise();
}

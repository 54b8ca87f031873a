/*
 * Loads a video clip by name and plays it into a render texture shown by an image. OnCreate
 * connects texture, image and player; LoadAsset requests a clip, and ClipLoaded gives it to the
 * player if its name is still the wanted one. `assetName` thus decides which finished load counts.
 */
#include "client/gui/views/XVideoHelper.h"

#include "client/assets/AssetUtility.h"
#include "engine/io/Text.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/ui/RawImage.h"

using namespace AssetManagement;
using namespace XGUI;

REGISTER(XVideoHelper, Component)
{
    c.Field<&XVideoHelper::videoPlayer>("videoPlayer");
    c.Field<&XVideoHelper::rawImage>("rawImage");
    c.Callback<&XVideoHelper::videoPrepared>("videoPrepared");
    c.Callback<&XVideoHelper::videoCompleted>("videoCompleted");
    c.Callback<&XVideoHelper::onComplete>("onComplete");
    c.Callback<&XVideoHelper::onVideoError>("onVideoError");
    c.Field<&XVideoHelper::assetName>("assetName");
    c.Field<&XVideoHelper::m_clip>("loadedClip", Marks::Content); // copies hold it, too
    c.Property<&XVideoHelper::assetLoader>("assetLoader");
    c.Operation<&XVideoHelper::LoadAsset>("LoadAsset");
    c.Operation<&XVideoHelper::Play>("Play");
    c.Operation<&XVideoHelper::Stop>("Stop");
    c.Operation<&XVideoHelper::Release>("Release");
}

void XVideoHelper::OnCreate()
{
    renderTexture = RenderTexture::GetTemporary({.width = 1280, .height = 720, .depth = 16});
    renderTexture->setName("XVideoHelper1");
    if (rawImage)
        rawImage->setTexture(renderTexture);
    if (videoPlayer)
    {
        videoPlayer->targetTexture = renderTexture;
        // The listeners are added before Prepare, so that none of its events is missed.
        videoPlayer->onPrepared.Add(this, &XVideoHelper::OnPrepared);
        videoPlayer->onEndReached.Add(this, &XVideoHelper::OnEndReached);
        videoPlayer->onError.Add(this, &XVideoHelper::OnPlayerError);
        videoPlayer->dropsFrames = true;
        videoPlayer->Prepare();
    }
    // A clip already set in the player takes precedence over the name.
    if (!assetName.empty() && !(videoPlayer && videoPlayer->clip()))
        LoadAsset(assetName);
    Log::Info("XVideoHelper   视频加载！！！！");
}

AssetInternalLoader* XVideoHelper::assetLoader() const
{
    return m_assetLoader;
}

void XVideoHelper::LoadAsset(const std::string& name)
{
    assetName = name;
    // An empty name starts no load and ends in the log entry and onComplete below, before this
    // method returns.
    m_assetLoader = name.empty() ? nullptr : AssetUtility::LoadAsset<VideoClip>(name);
    if (m_assetLoader) // not a routine, which would end when the page is hidden
        return m_assetLoader->onComplete.Add(this,
                                             [this](AssetInternalLoader* loader) { ClipLoaded(*loader); });
    Log::Info(Format("asset is null {0}", name));
    onComplete.Raise();
}

void XVideoHelper::ClipLoaded(AssetInternalLoader& loader)
{
    if (!loader.Error().empty())
        Log::Info(loader.Error());
    else if (videoPlayer && assetName == loader.assetName()) // no other video was requested in the meantime
    {
        // Held before the old clip is released, so that a clip loaded twice stays in use
        // throughout.
        const auto clip = HeldAsset<VideoClip>::Of(loader);
        ReleaseClip();
        m_clip = clip;
        // Set before the clip, which should wait for Play.
        videoPlayer->playOnActivation = false;
        videoPlayer->setClip(clip.get());
    }
    // Also raised for a load that was overtaken: if "a" and then "b" are requested, the arrival of
    // "a" changes no clip but still calls the listeners, and "b" calls them again.
    onComplete.Raise();
    if (loader.Error().empty())
        Log::Info("VideoPlayer   加载完成！！！！！");
}

void XVideoHelper::Play()
{
    if (videoPlayer)
        videoPlayer->Play();
}

void XVideoHelper::Stop()
{
    if (videoPlayer)
        videoPlayer->Stop();
}

void XVideoHelper::ReleaseClip()
{
    // The player lets go of the clip before the hold on it is dropped, so it does not keep a clip
    // that may be unloaded.
    if (videoPlayer && videoPlayer->clip())
        videoPlayer->setClip(nullptr);
    m_clip = nullptr;
}

void XVideoHelper::Release()
{
    // Also makes ClipLoaded ignore a load still under way, since no load has an empty name.
    assetName.clear();
    ReleaseClip();
}

void XVideoHelper::OnPlayerError(VideoPlayer* source, std::string message)
{
    Log::Error("VideoPlayerView::ErrorEventHandler:" + message);
    // `videoPlayer` can be replaced after OnCreate added the listeners. An error of the former
    // player is logged but not reported to the callbacks.
    if (videoPlayer != source)
        return;
    onVideoError.Raise();
    Log::Error("VideoPlayerView::ErrorEventHandler - message:" + message);
}

void XVideoHelper::OnDestroy()
{
    // Takes the clip from the player before the texture it draws to is destroyed.
    Release();
    for (Action<>* callback : {&videoPrepared, &videoCompleted, &onComplete, &onVideoError})
        callback->Clear();
    DestroyNow(renderTexture);
}

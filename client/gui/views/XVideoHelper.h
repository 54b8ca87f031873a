#pragma once

#include "client/assets/HeldAsset.h"
#include "engine/media/VideoPlayer.h"

class RawImage;

namespace XGUI
{

/// Plays a video from the content in a view.
class XVideoHelper : public Component
{
    REGISTERED(XVideoHelper)

public:
    Ref<VideoPlayer> videoPlayer;
    Ref<RawImage> rawImage;

    Action<> videoPrepared;
    Action<> videoCompleted; ///< called at the end of each loop
    Action<> onComplete;     ///< called at the end of a load, successful or not
    Action<> onVideoError;

    std::string assetName;
    AssetManagement::AssetInternalLoader* assetLoader() const; ///< loader of the last load

    /// Loads a video. It starts with `Play`.
    void LoadAsset(const std::string& assetName);
    void Play();
    void Stop();
    /// Stops and releases the video.
    void Release();

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void ClipLoaded(AssetManagement::AssetInternalLoader& loader);
    void ReleaseClip();
    void OnPrepared(VideoPlayer*) { videoPrepared.Raise(); }
    void OnEndReached(VideoPlayer*) { videoCompleted.Raise(); }
    void OnPlayerError(VideoPlayer* source, std::string message);

    AssetManagement::HeldAsset<VideoClip> m_clip; ///< from the last load
    Ref<RenderTexture> renderTexture;
    Ref<AssetManagement::AssetInternalLoader> m_assetLoader;
};

} // namespace XGUI

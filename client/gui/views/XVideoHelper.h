#pragma once

#include "client/assets/HeldAsset.h"
#include "engine/media/VideoPlayer.h"

class RawImage;

namespace XGUI
{

/// Shows a video of the content in a view.
class XVideoHelper : public Component
{
    REGISTERED(XVideoHelper)

public:
    Ref<VideoPlayer> videoPlayer;
    Ref<RawImage> rawImage;

    Action<> videoPrepared;
    Action<> videoCompleted; ///< at the end of each pass
    Action<> onComplete;     ///< a load is over, with a video or without one
    Action<> onVideoError;

    std::string assetName;
    AssetManagement::AssetInternalLoader* assetLoader() const; ///< of the last load

    /// The video does not play before `Play`.
    void LoadAsset(const std::string& assetName);
    void Play();
    void Stop();
    /// Gives the video back.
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

    AssetManagement::HeldAsset<VideoClip> m_clip; ///< that the last load brought
    Ref<RenderTexture> renderTexture;
    Ref<AssetManagement::AssetInternalLoader> m_assetLoader;
};

} // namespace XGUI

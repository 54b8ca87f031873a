#pragma once

#include "engine/media/VideoPlayer.h"
#include "engine/ui/RawImage.h"

/// Plays a video of the package in an image of the interface.
class XSVideoPlayer : public Component
{
    REGISTERED(XSVideoPlayer)

public:
    Ref<RawImage> rawImage;
    Vector2 rtSize{1280, 720}; ///< used when the image has no size
    std::string assetName;     ///< without folder and ending

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    Ref<RenderTexture> m_RenderTexture;
    Ref<VideoPlayer> m_VideoPlayer;
};

#include "client/story/stage/XSVideoPlayer.h"

#include "client/core/AssetDefine.h"
#include "client/core/XLogger.h"
#include "engine/io/Files.h"
#include "engine/io/Text.h"
#include "engine/objects/Register.h"

REGISTER(XSVideoPlayer, Component)
{
    c.Field<&XSVideoPlayer::rawImage>("rawImage");
    c.Field<&XSVideoPlayer::rtSize>("rtSize");
    c.Field<&XSVideoPlayer::assetName>("assetName");
    c.Unused({"m_RenderTexture", "m_VideoPlayer"});
}

static void TellError(VideoPlayer* player, std::string error)
{
    XLogger::WARNING_Format("XSVideoPlayer {0}: {1}", player->address(), error);
}

void XSVideoPlayer::OnCreate()
{
    m_VideoPlayer = GetComponent<VideoPlayer>();
    if (!m_VideoPlayer)
        return;
    const Vector2 shown = rawImage ? rawImage->rectTransform()->rect().size() : Vector2(0);
    const auto pixels = [](float length, float otherwise)
    { return static_cast<int>(std::min(std::max(1.0f, length >= 1 ? length : otherwise), 4096.0f)); };
    m_RenderTexture =
        New<RenderTexture>(pixels(shown.x, rtSize.x), pixels(shown.y, rtSize.y), 0, RenderFormat::Rgb565);
    m_RenderTexture->setName("XSVideoPlayer.CreateRT");
    if (rawImage)
        rawImage->setTexture(m_RenderTexture);
    m_VideoPlayer->targetTexture = m_RenderTexture;
    if (assetName.empty())
        return;
    const auto path =
        Files::Join(AssetManagement::AssetDefine::streamingAssetsPath(), Format("Video/{0}.mp4", assetName));
    if (!path)
        return;
    m_VideoPlayer->onError.Add(&TellError);
    m_VideoPlayer->setAddress(*path);
    m_VideoPlayer->Play();
}

void XSVideoPlayer::OnDestroy()
{
    if (m_VideoPlayer)
        m_VideoPlayer->targetTexture = nullptr;
    if (rawImage)
        rawImage->setTexture(nullptr);
}

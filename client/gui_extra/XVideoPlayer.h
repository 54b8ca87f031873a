/*
 * Holds what a video needs to be played: the file name, the kind of place it comes from, looping,
 * and callbacks for its owner.
 */
#pragma once

#include "engine/media/VideoPlayer.h"
#include "engine/objects/Action.h"

/// Plays a video file behind the interface, or in a window of it.
class XVideoPlayer : public Component
{
    REGISTERED(XVideoPlayer)

public:
    // The numbers are fixed because scripts may pass them: DefaultLoaderGUI registers 0 as the
    // default for PlayVideo, which means StreamingAssetsFolder.
    enum class PathType : std::int32_t
    {
        StreamingAssetsFolder = 0,
        PersistentDataFolder = 1,
        AssetBundle = 2
    };

    Action<> onReady;
    Action<> onFinish;
    Action<> onError;
    bool isLoop = false;
    PathType pathType = PathType::StreamingAssetsFolder;

    VideoPlayer* videoPlayer() const { return m_VideoPlayer; }
    void setVideoPlayer(VideoPlayer* player) { m_VideoPlayer = player; }
    const std::string& fileName() const { return m_FilePath; }
    void setFileName(const std::string& name);

    void PlayerPlay();
    void PlayerPause();
    void SetVolume(float volume = 1);

private:
    Ref<VideoPlayer> m_VideoPlayer;
    std::string m_FilePath;
};

ENUMERATION(XVideoPlayer::PathType)

/*
 * Registers the video player and the names of its path types, and stores the file name it is
 * given.
 */
#include "client/gui_extra/XVideoPlayer.h"

#include "engine/objects/Register.h"

REGISTER_ENUM(XVideoPlayer::PathType)
{
    c.Value("StreamingAssetsFolder", XVideoPlayer::PathType::StreamingAssetsFolder);
    c.Value("PersistentDataFolder", XVideoPlayer::PathType::PersistentDataFolder);
    c.Value("AssetBundle", XVideoPlayer::PathType::AssetBundle);
}

REGISTER(XVideoPlayer, Component)
{
    c.Property<&XVideoPlayer::fileName, &XVideoPlayer::setFileName>("fileName");
}

// Scripts come through here as well, since the property is registered with this setter.
void XVideoPlayer::setFileName(const std::string& name)
{
    m_FilePath = name;
}

void XVideoPlayer::PlayerPlay() {}
void XVideoPlayer::PlayerPause() {}
void XVideoPlayer::SetVolume(float) {}

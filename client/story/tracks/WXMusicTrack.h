#pragma once

#include "engine/animation/Playable.h"

/// Name of the music for a part of a story, for players that have it by name. The game itself plays none here.
class WXMusicBehaviour : public ClipBehaviour
{
    REGISTERED(WXMusicBehaviour)

public:
    std::string wxMusicName;
    float wxMusicvolume = 0;
};

class WXMusicAsset : public ClipAsset
{
    REGISTERED(WXMusicAsset)

public:
    std::string WXMusicName;
    float WXMusicvolume = 0;

    Ref<Playable> CreatePlayable(Graph& graph, SceneObject* owner) override;
};

class WXMusicTrack : public Track
{
    REGISTERED(WXMusicTrack)
};

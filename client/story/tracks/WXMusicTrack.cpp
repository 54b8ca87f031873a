/*
 * Carries the name and volume of a piece of music from a clip's asset into a node of the graph,
 * with a new behaviour for each build, so that changes to that one leave the asset alone.
 */
#include "client/story/tracks/WXMusicTrack.h"

#include "engine/objects/Register.h"

REGISTER(WXMusicBehaviour, ClipBehaviour)
{
    c.Field<&WXMusicBehaviour::wxMusicName>("wxMusicName");
    c.Field<&WXMusicBehaviour::wxMusicvolume>("wxMusicvolume");
}

REGISTER(WXMusicAsset, ClipAsset)
{
    c.Field<&WXMusicAsset::WXMusicName>("WXMusicName");
    c.Field<&WXMusicAsset::WXMusicvolume>("WXMusicvolume");
    c.Unused({"template"});
}

REGISTER(WXMusicTrack, Track) {}

Ref<Playable> WXMusicAsset::CreatePlayable(Graph& graph, SceneObject*)
{
    const auto music = New<WXMusicBehaviour>();
    music->wxMusicName = WXMusicName;
    music->wxMusicvolume = WXMusicvolume;
    return Playable::Make(graph, music);
}

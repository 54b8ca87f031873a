#pragma once

#include "engine/objects/Object.h"

class Graph;
class Playable;
class SceneObject;
class TimelinePlayer;

/// Features that a clip supports in the timeline.
namespace ClipCapabilities
{
enum : int
{
    None = 0,
    Looping = 1,
    Extrapolation = 2,
    ClipIn = 4,
    Speed = 8,
    Blending = 16, ///< cross-fades with overlapping clips
    All = -1
};
}

/// State of an object after the timeline, if a clip activated or deactivated it.
enum class PostPlayback : std::uint8_t
{
    Active,
    Inactive,
    Revert
};

/// Name of an object in the player's table, since assets cannot refer to scene objects.
struct ExposedReference
{
    std::string name;
    Ref<Object> fallback; ///< used when the name is missing in the table

    REGISTERED_VALUE(ExposedReference)

    Object* Resolve(const TimelinePlayer& player) const;
};

/// Content of a clip, shared by all players of the timeline. Each graph gets its own instance of it.
class ClipAsset : public Asset
{
    REGISTERED(ClipAsset)

public:
    virtual int capabilities() const { return ClipCapabilities::None; }
    /// Creates the instance for a graph. `owner` is the player's object. Null plays nothing.
    virtual Ref<Playable> CreatePlayable(Graph& graph, SceneObject* owner) = 0;
};

/// Clip on a track, with its time range.
class TimelineClip : public Counted
{
    REGISTERED(TimelineClip)

public:
    std::string displayName;
    double start = 0;
    double duration = 0;
    Ref<ClipAsset> asset; ///< null for clips without content
    // Seconds to blend in and out where no other clip overlaps.
    double blendIn = 0;
    double blendOut = 0;

    double end() const { return start + duration; }
    /// Whether it cross-fades with clips of its kind.
    bool blends() const { return asset && (asset->capabilities() & ClipCapabilities::Blending); }
};

class Track : public Asset
{
    REGISTERED(Track)

public:
    bool muted = false;
    ExposedReference binding; ///< animated object
    std::vector<Ref<TimelineClip>> clips;

    /// Creates the node that runs after those of the clips. Null for a node without behaviour.
    virtual Ref<Playable> CreateMixer(Graph& graph, SceneObject* owner, int inputCount);

    void OnAfterRead() override;
};

/// Folder for tracks; plays nothing itself.
class GroupTrack : public Track
{
    REGISTERED(GroupTrack)

public:
    std::vector<Ref<Track>> tracks;
};

/// Track with its binding, as the player sees it.
struct TimelineOutput
{
    std::string name;
    Ref<Track> track;
    Ref<Object> bound; ///< set by players only

    REGISTERED_VALUE(TimelineOutput)
};

/// Timeline asset: tracks of clips.
class Timeline : public Asset
{
    REGISTERED(Timeline)

public:
    std::vector<Ref<Track>> tracks; ///< top-level tracks, in order
    double fixedDuration = 0;       ///< 0 for the end of the last clip that is not muted

    double duration() const;
    /// All tracks except groups, in order; on request without muted ones and those in muted groups.
    std::vector<TimelineOutput> outputs(bool withMuted = true) const;
    /// The same clips on tracks of its own, for a player that mutes some.
    Ref<Timeline> CopyTracks() const;
};

ENUMERATION(PostPlayback)

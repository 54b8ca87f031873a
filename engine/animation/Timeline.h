#pragma once

#include "engine/objects/Object.h"

class Graph;
class Playable;
class SceneObject;
class TimelinePlayer;

/// What a clip lets the timeline do with it.
namespace ClipCapabilities
{
enum : int
{
    None = 0,
    Looping = 1,
    Extrapolation = 2,
    ClipIn = 4,
    Speed = 8,
    Blending = 16, ///< cross-fades with clips that it overlaps
    All = -1
};
}

/// What becomes of an object that a clip switched, once the timeline is over.
enum class PostPlayback : std::uint8_t
{
    Active,
    Inactive,
    Revert
};

/// Names an object in the player's table, since assets cannot refer to objects of a scene.
struct ExposedReference
{
    std::string name;
    Ref<Object> fallback; ///< when the table does not have the name

    REGISTERED_VALUE(ExposedReference)

    Object* Resolve(const TimelinePlayer& player) const;
};

/// The content of a clip. Shared by all who play the timeline; each build makes its own playing instance from it.
class ClipAsset : public Asset
{
    REGISTERED(ClipAsset)

public:
    virtual int capabilities() const { return ClipCapabilities::None; }
    /// The owner is the player's object. None plays nothing.
    virtual Ref<Playable> CreatePlayable(Graph& graph, SceneObject* owner) = 0;
};

/// A stretch of a track.
class TimelineClip : public Counted
{
    REGISTERED(TimelineClip)

public:
    std::string displayName;
    double start = 0;
    double duration = 0;
    Ref<ClipAsset> asset; ///< none for clips that only last
    // Seconds over which a blending clip comes and goes where it overlaps no other.
    double blendIn = 0;
    double blendOut = 0;

    double end() const { return start + duration; }
    /// Cross-fades with others of its kind.
    bool blends() const { return asset && (asset->capabilities() & ClipCapabilities::Blending); }
};

class Track : public Asset
{
    REGISTERED(Track)

public:
    bool muted = false;
    ExposedReference binding; ///< the object that it works on
    std::vector<Ref<TimelineClip>> clips;

    /// Runs after the clips' own frames. None leaves it to a node that does nothing.
    virtual Ref<Playable> CreateMixer(Graph& graph, SceneObject* owner, int inputCount);

    void OnAfterRead() override;
};

/// Holds other tracks and plays nothing itself.
class GroupTrack : public Track
{
    REGISTERED(GroupTrack)

public:
    std::vector<Ref<Track>> tracks;
};

/// A track as seen from outside.
struct TimelineOutput
{
    std::string name;
    Ref<Track> track;
    Ref<Object> bound; ///< only a player knows it

    REGISTERED_VALUE(TimelineOutput)
};

/// Tracks of clips over time.
class Timeline : public Asset
{
    REGISTERED(Timeline)

public:
    std::vector<Ref<Track>> tracks; ///< the root ones, in order
    double fixedDuration = 0;       ///< 0 ends with the last clip that is not muted

    double duration() const;
    /// Every track but the groups, in order. Without the muted ones and those in muted groups on request.
    std::vector<TimelineOutput> outputs(bool withMuted = true) const;
};

ENUMERATION(PostPlayback)

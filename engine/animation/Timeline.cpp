/*
 * Registers the timeline's types and answers questions about its tracks. `outputs` flattens the
 * tree of groups into a list, and `duration` is built on it, so both treat muting alike. Scripts
 * can put a group into itself, so each walk through the tree remembers which groups it has seen.
 */
#include "engine/animation/Timeline.h"

#include "engine/animation/Playable.h"
#include "engine/animation/TimelinePlayer.h"
#include "engine/objects/Register.h"

#include <unordered_set>

REGISTER_ENUM(PostPlayback)
{
    c.Value("Active", PostPlayback::Active);
    c.Value("Inactive", PostPlayback::Inactive);
    c.Value("Revert", PostPlayback::Revert);
}

REGISTER(ExposedReference)
{
    c.Field<&ExposedReference::name>("name");
    c.Field<&ExposedReference::fallback>("fallback");
}

REGISTER(ClipAsset, Asset)
{
    c.Property<&ClipAsset::capabilities>("capabilities");
}

REGISTER(TimelineClip, Counted)
{
    c.Constructor<>();
    c.Field<&TimelineClip::displayName>("displayName");
    c.Field<&TimelineClip::start>("start");
    c.Field<&TimelineClip::duration>("duration");
    c.Field<&TimelineClip::asset>("asset");
    c.Field<&TimelineClip::blendIn>("blendIn");
    c.Field<&TimelineClip::blendOut>("blendOut");
    c.Property<&TimelineClip::end>("end");
}

REGISTER(Track, Asset)
{
    c.Constructor<>();
    c.Property<&Track::name, &Track::setName>("name", Marks::All);
    c.Field<&Track::muted>("muted");
    c.Field<&Track::binding>("binding");
    c.Field<&Track::clips>("clips");
}

REGISTER(GroupTrack, Track)
{
    c.Constructor<>();
    c.Field<&GroupTrack::tracks>("tracks");
}

REGISTER(TimelineOutput)
{
    c.Field<&TimelineOutput::name>("name");
    c.Field<&TimelineOutput::track>("track");
    c.Field<&TimelineOutput::bound>("bound");
}

REGISTER(Timeline, Asset)
{
    c.Constructor<>();
    c.Field<&Timeline::tracks>("tracks");
    c.Field<&Timeline::fixedDuration>("fixedDuration", Marks::Content);
    c.Property<&Timeline::duration>("duration");
    c.Operation<&Timeline::outputs>("GetOutputs", {true});
}

// The player's table goes first. The result is null if neither the table nor the fallback has an
// object.
Object* ExposedReference::Resolve(const TimelinePlayer& player) const
{
    Object* object = player.GetReference(name);
    return object ? object : fallback.get();
}

Ref<Playable> Track::CreateMixer(Graph&, SceneObject*, int)
{
    return nullptr;
}

void Track::OnAfterRead()
{
    // The negated comparison also catches NaN, which a test for `duration < 0` would let through.
    // A duration of 0 is allowed.
    for (const Ref<TimelineClip>& clip : clips)
        if (!clip || !std::isfinite(clip->start) || !(clip->duration >= 0) || !std::isfinite(clip->duration))
            throw std::runtime_error("A clip of the track \"" + name() + "\" has no start and duration");
}

// A positive fixed duration wins, even if clips end later. Otherwise clips that end at 3 and 5
// give 5, and with a fixed duration of 0 and no clips it stays 0.
double Timeline::duration() const
{
    double duration = fixedDuration;
    if (duration <= 0)
        for (const TimelineOutput& output : outputs(false))
            for (const Ref<TimelineClip>& clip : output.track->clips)
                duration = std::max(duration, clip->end());
    return duration;
}

std::vector<TimelineOutput> Timeline::outputs(bool withMuted) const
{
    std::vector<TimelineOutput> found;
    std::unordered_set<const GroupTrack*> known; // scripts may put one into itself
    // A lambda cannot name itself, so it gets itself as an argument to descend into groups.
    auto add = [&](auto& self, const std::vector<Ref<Track>>& from) -> void
    {
        for (const Ref<Track>& track : from)
        {
            // Skipping a muted group here also leaves out all tracks below it, whether they are
            // muted or not.
            if (!track || (track->muted && !withMuted))
                continue;
            if (auto* group = dynamic_cast<const GroupTrack*>(track.get()); !group)
                found.push_back({track->name(), track});
            else if (known.insert(group).second)
                self(self, group->tracks);
        }
    };
    add(add, tracks);
    return found;
}

Ref<Timeline> Timeline::CopyTracks() const
{
    std::unordered_map<const Track*, Ref<Track>> copies; // scripts may put a group into itself
    const auto copy = [&](auto& self, std::vector<Ref<Track>>& list) -> void
    {
        for (Ref<Track>& track : list)
        {
            // `track` is a reference into the list and is overwritten below, so the original needs
            // a reference of its own.
            const Ref<Track> original = track;
            if (!original)
                continue;
            // The copy is recorded before its group is entered. A group that contains itself thus
            // finds its own copy instead of recursing forever, and a track listed twice stays one
            // track.
            const auto [known, isNew] = copies.try_emplace(original);
            if (isNew)
                known->second = Ref<Track>::Adopt(original->classRecord().Create()->handle());
            track = known->second;
            if (!isNew)
                continue;
            track->setName(original->name());
            for (const Property* field : original->classRecord().contentFields())
                if (field->offset >= 0)
                    field->type->Assign(field->At(track.get()), field->At(original.get()));
            // The assignment above has filled the copied group with the original tracks; this
            // replaces them with copies.
            if (auto* group = dynamic_cast<GroupTrack*>(track.get()))
                self(self, group->tracks);
        }
    };
    Ref<Timeline> own = New<Timeline>();
    own->setName(name());
    own->fixedDuration = fixedDuration;
    // These are still the original tracks; the next call swaps each for its copy.
    own->tracks = tracks;
    copy(copy, own->tracks);
    return own;
}

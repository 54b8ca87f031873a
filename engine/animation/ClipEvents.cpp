/*
 * Finds the events that playback passes between two normalised times and calls them by name on an
 * object's components. Collect appends to the caller's list, so several clips can share one before
 * Raise empties it. The whole part of a normalised time counts loops: 2.25 is a quarter into the
 * third.
 */
#include "engine/animation/ClipEvents.h"

#include "engine/objects/Invoke.h"
#include "engine/objects/Log.h"
#include "engine/objects/SceneObject.h"

namespace
{
constexpr double c_maxLoops = 100; ///< a longer jump passes only the events of its last loops
}

void ClipEvents::Collect(const AnimationClip& clip, double from, double to, bool withStart,
                         std::vector<ClipEvent>& passed)
{
    if (clip.events.empty())
        return;
    bool isBackward = to < from;
    // The start is left out and the end included in both directions, so calls that follow on from
    // each other deliver no event twice.
    auto passes = [&](double loop, double at)
    {
        // The end of the loop before is the same moment, but playback did not begin there.
        if (at == from)
            return withStart && loop >= std::floor(from);
        return isBackward ? at >= to && at < from : at <= to && at > from;
    };
    double first = 0, last = 0;
    if (clip.loop)
    {
        last = std::floor(std::max(from, to));
        // Begins one loop early, because an event at a clip's end belongs to the loop before:
        // going back from 1.5 to 1, it lies in loop 0. A jump from 0 to 1000 looks only at loops
        // 900 to 1000.
        first = std::max(std::floor(std::min(from, to)) - 1, last - c_maxLoops);
    }
    std::size_t start = passed.size();
    // Counted apart: far enough out, adding one to a time changes nothing.
    for (int loop = 0; loop <= last - first; ++loop)
        for (const ClipEvent& event : clip.events)
            if (passes(first + loop, first + loop + (clip.length > 0 ? double(event.time) / clip.length : 1)))
                passed.push_back(event);
    // Going backward meets later events first. Only the part added here is turned round, as the
    // list may hold events of other clips.
    if (isBackward)
        std::reverse(passed.begin() + static_cast<std::ptrdiff_t>(start), passed.end());
}

void ClipEvents::Raise(SceneObject* object, std::vector<ClipEvent>& passed)
{
    if (passed.empty())
        return;
    std::vector<ClipEvent> events;
    // A called function may cause new events to be collected, so the loop runs over a list of its
    // own.
    events.swap(passed);
    Ref<SceneObject> receiver = object;
    for (const ClipEvent& event : events)
    {
        bool isHeard = false;
        for (std::size_t i = 0; receiver && i < receiver->components().size(); ++i)
        {
            Ref<Component> component = receiver->components()[i];
            const Value text[] = {event.text};
            Log::Guard(
                [&]
                {
                    // The version that takes the text is tried first, the one without arguments
                    // only if that fails. Every component gets its turn, even after one has heard
                    // the event.
                    isHeard |= InvokeByName(*component, event.functionName, text) ||
                               (component && InvokeByName(*component, event.functionName));
                });
        }
        if (receiver && !isHeard && event.requireReceiver)
            Log::Error("No component of " + receiver->name() + " has the function " + event.functionName +
                       " that an animation event calls");
    }
}

float ClipSecond(const AnimationClip& clip, double normalizedTime)
{
    // For a looping clip of length 4, 2.25 gives second 1 and -0.25 gives second 3. Exactly 1
    // gives second 0 there, but the last second in a clip that does not loop.
    double part =
        clip.loop ? normalizedTime - std::floor(normalizedTime) : std::clamp(normalizedTime, 0.0, 1.0);
    return static_cast<float>(part * clip.length);
}

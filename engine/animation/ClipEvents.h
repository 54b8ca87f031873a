#pragma once

#include "engine/animation/AnimationClip.h"

class SceneObject;

namespace ClipEvents
{
/// Collects the events between two normalised times, the end included, the start only when playback has
/// just begun there.
void Collect(const AnimationClip& clip, double from, double to, bool withStart,
             std::vector<ClipEvent>& passed);

/// Calls the functions on the components of the object, in order, and clears the list first.
void Raise(SceneObject* object, std::vector<ClipEvent>& passed);
} // namespace ClipEvents

/// Time in the clip, in seconds, for a normalised time, which increases over loops.
float ClipSecond(const AnimationClip& clip, double normalizedTime);

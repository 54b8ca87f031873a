#pragma once

#include "engine/animation/AnimationClip.h"

class SceneObject;

namespace ClipEvents
{
/// Adds what playback passes on its way between two normalised times, the end included, the start only when it has
/// just begun there.
void Collect(const AnimationClip& clip, double from, double to, bool withStart,
             std::vector<ClipEvent>& passed);

/// Calls the functions on the components of the object, in the order passed, and empties the list first.
void Raise(SceneObject* object, std::vector<ClipEvent>& passed);
} // namespace ClipEvents

/// The second of a clip at a normalised time, which counts on over loops.
float ClipSecond(const AnimationClip& clip, double normalizedTime);

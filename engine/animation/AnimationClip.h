#pragma once

#include "engine/objects/Curve.h"
#include "engine/objects/Object.h"

/// Animation event: calls a function of the animated object at a time of the clip.
struct ClipEvent
{
    float time = 0;
    std::string functionName;
    std::string text;
    bool requireReceiver = true; ///< logs a missing function

    REGISTERED_VALUE(ClipEvent)
};

/// Keyframe of a reference, such as a sprite, which changes in steps.
struct ReferenceKey
{
    float time = 0;
    Ref<Object> value;

    REGISTERED_VALUE(ReferenceKey)
};

/// Animation curve of one value. The target is a component's registered type, or empty for the object itself.
///
/// Of transforms: "localPosition", "localEulerAngles", "localRotation" and "localScale", each with ".x" and
/// so on. Of the object: "active". Of components: any registered number, flag, vector part or reference.
struct ClipCurve
{
    std::string path; ///< relative to the animated object; empty for itself
    std::string target;
    std::string property;
    Curve curve;
    std::vector<ReferenceKey> references; ///< in place of the curve, sorted by time

    REGISTERED_VALUE(ClipCurve)
};

/// Animation clip: keyframes of poses and values, and events. Shared by all that play it.
class AnimationClip : public Asset
{
    REGISTERED(AnimationClip)

public:
    float length = 0; ///< in seconds
    float frameRate = 60;
    bool loop = false;
    bool legacy = false; ///< stored, but not used
    std::vector<ClipCurve> curves;
    std::vector<ClipEvent> events; ///< sorted by time

    /// Adds an event for everything that plays the clip.
    void AddEvent(ClipEvent event);
    /// Changes with the curves, so that players bind the clip again.
    int version() const { return m_version; }
    void CurvesChanged() { ++m_version; }

    void OnAfterRead() override;

private:
    int m_version = 0;
};

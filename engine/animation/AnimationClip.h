#pragma once

#include "engine/objects/Curve.h"
#include "engine/objects/Object.h"

/// A moment of a clip at which a function of the animated object is called.
struct ClipEvent
{
    float time = 0;
    std::string functionName;
    std::string text;
    bool requireReceiver = true; ///< a log line says so when nobody has the function

    REGISTERED_VALUE(ClipEvent)
};

/// A reference that changes in steps, such as a sprite.
struct ReferenceKey
{
    float time = 0;
    Ref<Object> value;

    REGISTERED_VALUE(ReferenceKey)
};

/// One animated value. The target is a component's registered type, or empty for the object itself.
///
/// Of transforms: "localPosition", "localEulerAngles", "localRotation" and "localScale", each with ".x" and
/// so on. Of the object: "active". Of components: any registered number, flag, vector part or reference.
struct ClipCurve
{
    std::string path; ///< below the animated object; empty for itself
    std::string target;
    std::string property;
    Curve curve;
    std::vector<ReferenceKey> references; ///< in place of the curve, by rising time

    REGISTERED_VALUE(ClipCurve)
};

/// Poses, values and events over time. Shared by all that play it.
class AnimationClip : public Asset
{
    REGISTERED(AnimationClip)

public:
    float length = 0; ///< seconds
    float frameRate = 60;
    bool loop = false;
    bool legacy = false; ///< stored only
    std::vector<ClipCurve> curves;
    std::vector<ClipEvent> events; ///< by rising time

    /// On the shared clip, for everyone who plays it.
    void AddEvent(ClipEvent event);
    /// Changes when the curves do, so that players bind anew.
    int version() const { return m_version; }
    void CurvesChanged() { ++m_version; }

    void OnAfterRead() override;

private:
    int m_version = 0;
};

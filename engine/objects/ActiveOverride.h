#pragma once

#include "engine/objects/SceneObject.h"

#include <limits>

/// Shows or hides scene objects for a time, whatever `SetActive` says meanwhile. Of several owners the latest
/// with the highest rank counts that has not released the object; then it is as `SetActive` has left it.
struct ActiveOverride
{
    static void Set(SceneObject& object, Counted& owner, bool active, int rank = 0);
    static void Release(SceneObject& object, const Counted& owner);
    /// Value that `SetActive` was given last, whatever the overrides below that rank show.
    static bool Beneath(const SceneObject& object, int rank = std::numeric_limits<int>::max());
    static constexpr int c_timelines = 1; ///< their rank, above stories
    /// What scripts read: what a timeline switches is as that shows it.
    static bool Told(const SceneObject& object) { return Beneath(object, c_timelines); }
    /// Notes the value that `SetActive` was given, and returns the one that counts.
    static bool Apply(const SceneObject& object, bool active);
};

/// Keeps objects inactive until it releases them or ends, whatever else is said of them.
class ActivationHold
{
public:
    ActivationHold() = default;
    ~ActivationHold() { Release(); }
    ActivationHold(const ActivationHold&) = delete;

    void Add(SceneObject& object);
    void Release();
    /// Those that are held. Some may have been destroyed.
    const std::vector<Ref<SceneObject>>& objects() const { return m_objects; }

private:
    std::vector<Ref<SceneObject>> m_objects;
};

#pragma once

class Counted;
class SceneObject;

/// Shows or hides scene objects for a time, whatever `SetActive` says meanwhile. Of several owners the latest counts that
/// has not released the object; then it is as `SetActive` has left it.
struct ActiveOverride
{
    static void Set(SceneObject& object, Counted& owner, bool active);
    static void Release(SceneObject& object, const Counted& owner);
    /// Notes the value that `SetActive` was given, and returns the one that counts.
    static bool Apply(const SceneObject& object, bool active);
};

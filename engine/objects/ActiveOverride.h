#pragma once

#include "engine/objects/SceneObject.h"

/// Shows or hides scene objects for a time, whatever `SetActive` says meanwhile. Of several owners the latest counts that
/// has not released the object; then it is as `SetActive` has left it.
struct ActiveOverride
{
    static void Set(SceneObject& object, Counted& owner, bool active);
    static void Release(SceneObject& object, const Counted& owner);
    /// Value that `SetActive` was given last, whatever the overrides show.
    static bool Beneath(const SceneObject& object);
    /// Notes the value that `SetActive` was given, and returns the one that counts.
    static bool Apply(const SceneObject& object, bool active);
};

/// Keeps an object inactive while it exists, whatever else is said of it.
class ActivationHold
{
public:
    explicit ActivationHold(SceneObject& object);
    ~ActivationHold();
    ActivationHold(const ActivationHold&) = delete;
    ActivationHold& operator=(const ActivationHold&) = delete;

    SceneObject* object() const { return m_object; }

private:
    Ref<SceneObject> m_object;
};

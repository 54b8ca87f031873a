#pragma once

#include "engine/objects/SceneObject.h"

/// Creation, activation and destruction of scene objects and components, with their callbacks.
struct Lifetime
{
    /// Call after the activity or contents of the objects changed: creates newly active components, then
    /// enables and disables those that differ, parents first.
    static void Update(std::span<SceneObject* const> objects);
    static void Update(Component& component);
    /// Runs the first callbacks of a component just added, if its object is active.
    static void Begin(Component& component);

    static void End(SceneObject& object);
    static void End(Component& component);
    static void End(Asset& asset);
    /// Runs the last callbacks of a component.
    static void RunLast(Component& component);

    /// Frees the memory at the end of the frame, when no code of the object can be running any more.
    static void Free(Counted& ended);
    static void EndLater(Object* object, float delay);
    /// False, with an error in the log, for objects that only go together with another one.
    static bool CanEnd(Object& object);
    /// Destroys pending objects, and those that their callbacks destroy. Unless it is the frame's last time, those in
    /// which a routine waits for the frame's end stay until then.
    static void RunPending(bool isLast = false);
    /// Destroys all of them, and frees the memory of all that is destroyed.
    static void RunLastPending();
    /// Drops all pending destructions.
    static void Clear();

private:
    static void CollectActive(SceneObject& object, bool parentActive, std::vector<Ref<Component>>& changed);
    static void Create(Component& component);
    static void Disable(Component& component);
    static void MarkDestroyPending(Object& object);
};

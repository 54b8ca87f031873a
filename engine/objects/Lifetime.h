#pragma once

#include "engine/objects/SceneObject.h"

/// Creation, activation and the end of scene objects and components, with their callbacks.
struct Lifetime
{
    /// After the object's activity or contents changed: creates what is newly active below it, then enables
    /// and disables what differs, parents first.
    static void Update(std::span<SceneObject* const> objects);
    static void Update(Component& component);
    /// The callbacks of a component just added, if its object is active.
    static void Begin(Component& component);

    static void End(SceneObject& object);
    static void End(Component& component);
    static void End(Asset& asset);
    /// The last callbacks of a component that ends.
    static void RunLast(Component& component);

    /// Frees the memory at the frame's end, when nobody can be running in it any more.
    static void Free(Counted& ended);
    static void EndLater(Object* object, float delay);
    /// False, with an error in the log, for what only goes with something else.
    static bool CanEnd(Object& object);
    /// Ends what is due, and what that marks in turn; then frees the memory of all that has ended.
    static void RunPending();
    /// Forgets what was to end later.
    static void Clear();

private:
    static void CollectActive(SceneObject& object, bool parentActive, std::vector<Ref<Component>>& changed);
    static void Create(Component& component);
    static void Disable(Component& component);
    static void MarkDestroyPending(Object& object);
};

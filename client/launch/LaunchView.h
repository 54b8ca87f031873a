#pragma once

#include "engine/assets/Bundle.h"
#include "engine/objects/SceneObject.h"

/// A view that must show before assets load by name. It is the first asset of a bundle of its own, which lies in the
/// package; once the game is entered, a downloaded one takes its place.
struct LaunchView
{
    Ref<SceneObject> object;
    Ref<Bundle> bundle; ///< still open

    /// Both are none, and a warning that begins with the caller's name says why, when there is no such view.
    static LaunchView Open(const std::string& assetName, std::string_view caller, Transform* parent);

    /// What the view must have at that path; an error when it is missing.
    template <class T>
    T* Get(std::string_view path) const
    {
        return static_cast<T*>(Get(path, ClassOf<T>()));
    }
    Object* Get(std::string_view path, const Class& kind) const;

    /// Without the objects, what the view shows stays.
    void Close(bool withObjects);
};

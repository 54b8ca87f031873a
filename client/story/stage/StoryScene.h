#pragma once

#include "engine/objects/Curve.h"
#include "engine/objects/SceneObject.h"

class Camera;

/// What the components of a story find in the world around it, and how they change it.
struct StoryScene
{
    /// Below the root of the world's scene; none when it is not there. Without a kind, the transform.
    static Object* Find(const Class* kind, const std::string& relative);
    template <class T>
    static T* Find(const std::string& relative)
    {
        return static_cast<T*>(Find(&ClassOf<T>(), relative));
    }

    /// A copy of what a component shows. None without a template, and when the component stands in it: it would show
    /// itself without end.
    static SceneObject* Show(const Component& host, const SceneObject* shown, Transform* parent);

    /// The camera sees far, and not what is on these layers. Somebody else listens.
    static void SetUpCamera(Camera& camera, const std::vector<std::string>& hiddenLayers);

    /// Calls in every frame with how far the change is, by the curve, until that is 1.
    static Ref<Routine> Blend(Ref<Component> host, Curve curve, float seconds,
                              void (*step)(Component&, float));
};

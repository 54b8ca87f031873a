#pragma once

#include "engine/objects/Curve.h"
#include "engine/objects/SceneObject.h"

class Camera;

/// Access of a story's components to the world's scene.
struct StoryScene
{
    /// Searches below the root of the world's scene. Without a kind it returns the transform.
    static Object* Find(const Class* kind, const std::string& relative);
    template <class T>
    static T* Find(const std::string& relative)
    {
        return static_cast<T*>(Find(&ClassOf<T>(), relative));
    }

    /// Copies the template that a component shows. Null without a template, and when the component stands in it: it would
    /// show itself without end.
    static SceneObject* Show(const Component& host, const SceneObject* shown, Transform* parent);

    /// The camera sees far, and not what is on these layers. Somebody else listens.
    static void SetUpCamera(Camera& camera, const std::vector<std::string>& hiddenLayers);

    /// Calls in every frame with how far the change is, by the curve, until that is 1.
    static Ref<Routine> Blend(Ref<Component> host, Curve curve, float seconds,
                              void (*step)(Component&, float));
};

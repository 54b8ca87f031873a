#pragma once

#include "engine/objects/SceneObject.h"

class Camera;
class RectTransform;

/// Short operations on scene objects, transforms, cameras and components, for the whole client.
struct EngineExtension
{
    using Transforms = std::vector<Ref<Transform>>;

    static void SetLayer(Transform& transform, int layer, bool allChild = false);
    static void SetLayer(Transform& transform, std::string_view layer, bool allChild = false);
    /// Finds an object or component below the transform, by its relative path first. Null when there is none.
    static Object* FindComponent(Transform& transform, const Class* kind = nullptr,
                                 std::string_view relative = {});
    /// Finds it by type name; an empty name means the transform.
    static Object* FindComponent(Transform& transform, std::string_view kindName, std::string_view relative);
    template <class T>
    static T* FindComponent(Transform& transform, std::string_view relative = {})
    {
        return static_cast<T*>(FindComponent(transform, &ClassOf<T>(), relative));
    }
    /// Children in order, or the transform with all its descendants.
    static Transforms FindAllChilds(Transform& transform, bool isFindEvery = false);

    static void SetParentEx(Transform& transform, Transform* parent);  ///< keeps the local values
    static void SetParentOEx(Transform& transform, Transform* parent); ///< moves it to the parent's position
    static void SetParentEx(Transform& transform, Transform* parent, Vector3 pos, Vector3 angles,
                            Vector3 scale);
    static void SetParentZero(RectTransform& rect, Transform* parent); ///< fills the parent's rectangle
    static void LocalScaleEx(Transform& transform, float x, float y, float z);
    static void LocalPositionEx(Transform& transform, float x, float y, float z);
    static void PositionEx(Transform& transform, float x, float y, float z);
    static float GetPosition(Transform& transform, float& y, float& z);
    static float GeteulerAngles(Transform& transform, float& y, float& z);
    static void SetLocalRotation(Transform& transform, float x, float y, float z);

    static void OpenMask(Camera& camera, const std::vector<std::int32_t>& layers);
    static void CloseMask(Camera& camera, const std::vector<std::int32_t>& layers);
    /// An unknown name counts as layer -1, which is the last bit.
    static void OpenMask(Camera& camera, const std::vector<std::string>& layers);
    static void CloseMask(Camera& camera, const std::vector<std::string>& layers);
    static void SetMask(Camera& camera, const std::vector<std::string>& layers);
    static void AllMask(Camera& camera, bool enable);

    static bool IsNull(const Ref<Object>& object) { return !object; }
    static void SetActive(Component* component, bool value);
    static void SetActiveChild(Transform& transform, int index, bool value);
    static void SetActiveChild(Transform& transform, std::string_view relative, bool value);

    /// Returns the existing component of the type, or adds one.
    static Component* TryAddComponent(SceneObject& object, const Class& kind);
    static Component* TryAddComponent(SceneObject& object, std::string_view kindName);
    template <class T>
    static T* TryAddComponent(SceneObject& object)
    {
        return static_cast<T*>(TryAddComponent(object, ClassOf<T>()));
    }
    /// With depth, searches the object and all its descendants; without, its direct children.
    static Component* GetComponentInChildrenDepth(SceneObject& object, const Class& kind, bool depth = false,
                                                  bool includeInactive = false);
    static void RemoveComponentIfExists(SceneObject& object, const Class& kind);

    template <class F>
    requires std::is_void_v<std::invoke_result_t<F&, Transform&>>
    static void IteratorChild(Transform& transform, F&& visit, bool depth = false)
    {
        for (const Ref<Transform>& child : FindAllChilds(transform))
        {
            if (child)
                visit(*child);
            if (child && depth)
                IteratorChild(*child, visit, true);
        }
    }
    /// Visits the descendants of a child only if the visitor returned true for it.
    template <class F>
    requires std::is_same_v < std::invoke_result_t<F&, Transform&>,
    bool > static void IteratorChild(Transform& transform, F&& visit)
    {
        for (const Ref<Transform>& child : FindAllChilds(transform))
            if (child && visit(*child) && child)
                IteratorChild(*child, visit);
    }

    /// Adds a canvas with its own sorting order that takes pointers.
    static void AddCanvas(SceneObject& object, int sortingOrder);

    static void SetRectTransformOffsetMax(RectTransform& rect, float x, float y);
    static void SetRectTransformOffsetMin(RectTransform& rect, float x, float y);
    static void SetRectTransformAchoredPos(RectTransform& rect, float x, float y);
};

#pragma once

#include "engine/objects/SceneObject.h"

class Camera;
class RectTransform;

/// Small steps on scene objects, transforms, cameras and components that the whole client uses.
struct EngineExtension
{
    using Transforms = std::vector<Ref<Transform>>;

    static void SetLayer(Transform& transform, int layer, bool allChild = false);
    static void SetLayer(Transform& transform, std::string_view layer, bool allChild = false);
    /// The object of a component's kind below the transform. The relative path comes first; none found gives none.
    static Object* FindComponent(Transform& transform, const Class* kind = nullptr,
                                 std::string_view relative = {});
    /// The same by type name; an empty name means the transform.
    static Object* FindComponent(Transform& transform, std::string_view kindName, std::string_view relative);
    template <class T>
    static T* FindComponent(Transform& transform, std::string_view relative = {})
    {
        return static_cast<T*>(FindComponent(transform, &ClassOf<T>(), relative));
    }
    /// The children in order, or the transform with all that is below it.
    static Transforms FindAllChilds(Transform& transform, bool isFindEvery = false);

    static void SetParentEx(Transform& transform, Transform* parent);  ///< keeps the local values
    static void SetParentOEx(Transform& transform, Transform* parent); ///< stands at the parent
    static void SetParentEx(Transform& transform, Transform* parent, Vector3 pos, Vector3 angles,
                            Vector3 scale);
    static void SetParentZero(RectTransform& rect, Transform* parent); ///< fills the parent's anchors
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

    /// The component of the kind that is there, or a new one.
    static Component* TryAddComponent(SceneObject& object, const Class& kind);
    static Component* TryAddComponent(SceneObject& object, std::string_view kindName);
    template <class T>
    static T* TryAddComponent(SceneObject& object)
    {
        return static_cast<T*>(TryAddComponent(object, ClassOf<T>()));
    }
    /// With depth, itself and all below; without, the first direct child that has one.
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
    /// Goes below a child only when the visit answered true.
    template <class F>
    requires std::is_same_v < std::invoke_result_t<F&, Transform&>,
    bool > static void IteratorChild(Transform& transform, F&& visit)
    {
        for (const Ref<Transform>& child : FindAllChilds(transform))
            if (child && visit(*child) && child)
                IteratorChild(*child, visit);
    }

    /// Gives the object a canvas with an order of its own that takes pointers.
    static void AddCanvas(SceneObject& object, int sortingOrder);

    static void SetRectTransformOffsetMax(RectTransform& rect, float x, float y);
    static void SetRectTransformOffsetMin(RectTransform& rect, float x, float y);
    static void SetRectTransformAchoredPos(RectTransform& rect, float x, float y);
};

/*
 * Helpers that act on scene objects, transforms, cameras and components; some are also registered
 * under names on SceneObject and Component. Many of them convert their arguments and pass them to
 * the engine: three floats become a vector, Euler angles a rotation, layer names numbers. The
 * overloads of SetLayer, OpenMask, CloseMask and FindComponent that take names resolve them and
 * end in the overload for numbers or types, so a change there reaches both. No state is kept here
 * between calls.
 */
#include "client/core/EngineExtension.h"

#include "client/core/Coordinates.h"
#include "client/core/XUtility.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"
#include "engine/rendering/camera/Camera.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/GraphicRaycaster.h"
#include "engine/ui/RectTransform.h"

EXTEND(SceneObject)
{
    // A lambda picks the overload: TryAddComponent has several, so its bare address would not name
    // a single function.
    c.Operation<[](SceneObject& self, const Class& kind)
                { return EngineExtension::TryAddComponent(self, kind); }>("TryAddComponent");
    c.Operation<&EngineExtension::AddCanvas>("AddCanvas");
}

EXTEND(Component)
{
    c.Operation<&EngineExtension::SetActive>("SetActive");
    // Adds to the scene object that owns the component, without first looking for an existing one
    // as TryAddComponent does.
    c.Operation<[](Component& self, const Class& kind) { return self.sceneObject()->AddComponent(kind); }>(
        "AddComponent");
    c.Operation<[](Component& self, const Class& kind)
                { return EngineExtension::TryAddComponent(*self.sceneObject(), kind); }>("TryAddComponent");
}

namespace
{
std::vector<std::int32_t> Numbers(const std::vector<std::string>& layers)
{
    std::vector<std::int32_t> numbers;
    // The result has one number per name, in the same order. An unknown name is not dropped but
    // goes on as the number that Find gives for it.
    for (const std::string& layer : layers)
        numbers.push_back(Layers::Find(layer));
    return numbers;
}
} // namespace

void EngineExtension::SetLayer(Transform& transform, int layer, bool allChild)
{
    transform.sceneObject()->SetLayer(layer, allChild);
}

void EngineExtension::SetLayer(Transform& transform, std::string_view layer, bool allChild)
{
    SetLayer(transform, Layers::Find(layer), allChild);
}

// Without a kind the result is the transform that the path leads to. The typed template casts this
// result without a check, so whatever is returned for a kind must be of that kind.
Object* EngineExtension::FindComponent(Transform& transform, const Class* kind, std::string_view relative)
{
    Transform* found = transform.Find(relative);
    if (!found || !kind)
        return found;
    // A scene object is the owner of components and not one itself, so it cannot come from
    // GetComponent and is returned directly.
    if (kind == &ClassOf<SceneObject>())
        return found->sceneObject();
    return found->sceneObject()->GetComponent(*kind);
}

Object* EngineExtension::FindComponent(Transform& transform, std::string_view kindName,
                                       std::string_view relative)
{
    const Class* kind = kindName.empty() ? nullptr : Class::Find(kindName);
    // Two cases have a null kind here. An empty name asks for the transform and goes on to the
    // lookup; a name that matches no class gives null, even if the path exists.
    return kind || kindName.empty() ? FindComponent(transform, kind, relative) : nullptr;
}

EngineExtension::Transforms EngineExtension::FindAllChilds(Transform& transform, bool isFindEvery)
{
    // The list is a copy of the children. IteratorChild walks such a copy, so a visitor can detach
    // or reorder children without disturbing the loop.
    if (!isFindEvery)
        return {transform.children().begin(), transform.children().end()};
    // The transform itself comes first, then its descendants depth first, so a parent precedes its
    // children. If R has the children A and B, and A has the child C, the order is R, A, C, B.
    Transforms all{&transform};
    // The visitor returns nothing, which selects the IteratorChild overload with a depth flag. The
    // true is needed to get below the direct children.
    IteratorChild(
        transform, [&](Transform& child) { all.emplace_back(&child); }, true);
    return all;
}

void EngineExtension::SetParentEx(Transform& transform, Transform* parent)
{
    transform.SetParent(parent, false);
}

void EngineExtension::SetParentOEx(Transform& transform, Transform* parent)
{
    SetParentEx(transform, parent, c_zero, c_zero, c_one);
}

void EngineExtension::SetParentEx(Transform& transform, Transform* parent, Vector3 pos, Vector3 angles,
                                  Vector3 scale)
{
    transform.SetParent(parent, false);
    transform.SetLocal(pos, FromEuler(angles), scale);
}

// Zero offsets put the rectangle's corners on its anchors. The anchors are not changed here, so it
// fills the parent when they already span the parent from corner to corner.
void EngineExtension::SetParentZero(RectTransform& rect, Transform* parent)
{
    rect.SetParent(parent, false);
    rect.setOffsetMin(Vector2(0));
    rect.setOffsetMax(Vector2(0));
}

void EngineExtension::LocalScaleEx(Transform& transform, float x, float y, float z)
{
    transform.setLocalScale({x, y, z});
}
void EngineExtension::LocalPositionEx(Transform& transform, float x, float y, float z)
{
    transform.setLocalPosition({x, y, z});
}
void EngineExtension::PositionEx(Transform& transform, float x, float y, float z)
{
    transform.setPosition({x, y, z});
}

float EngineExtension::GetPosition(Transform& transform, float& y, float& z)
{
    return Coordinates(transform.position(), y, z);
}

// These are world angles, while SetLocalRotation writes local ones. Under a rotated parent,
// writing back what was read here turns the transform.
float EngineExtension::GeteulerAngles(Transform& transform, float& y, float& z)
{
    return Coordinates(transform.eulerAngles(), y, z);
}

void EngineExtension::SetLocalRotation(Transform& transform, float x, float y, float z)
{
    transform.setLocalEulerAngles({x, y, z});
}

void EngineExtension::OpenMask(Camera& camera, const std::vector<std::int32_t>& layers)
{
    // Starts from the camera's own mask, so layers that are not listed keep their state. SetMask
    // starts from 0 instead and drops them.
    camera.cullingMask = XUtility::AddMask(camera.cullingMask.beneath(), layers);
}
void EngineExtension::CloseMask(Camera& camera, const std::vector<std::int32_t>& layers)
{
    camera.cullingMask = XUtility::SubMask(camera.cullingMask.beneath(), layers);
}
void EngineExtension::OpenMask(Camera& camera, const std::vector<std::string>& layers)
{
    OpenMask(camera, Numbers(layers));
}
void EngineExtension::CloseMask(Camera& camera, const std::vector<std::string>& layers)
{
    CloseMask(camera, Numbers(layers));
}
void EngineExtension::SetMask(Camera& camera, const std::vector<std::string>& layers)
{
    camera.cullingMask = XUtility::AddMask(0, Numbers(layers));
}
void EngineExtension::AllMask(Camera& camera, bool enable)
{
    // -1 has all bits set and so includes every layer; 0 includes none.
    camera.cullingMask = enable ? -1 : 0;
}

// Switches the whole scene object, not just the component. Null is accepted so that the result of
// a lookup can be passed on unchecked.
void EngineExtension::SetActive(Component* component, bool value)
{
    if (component && component->sceneObject())
        component->sceneObject()->SetActive(value);
}

void EngineExtension::SetActiveChild(Transform& transform, int index, bool value)
{
    SetActive(transform.GetChild(index), value);
}

void EngineExtension::SetActiveChild(Transform& transform, std::string_view relative, bool value)
{
    // A path that leads nowhere gives null, which SetActive ignores, so a missing child is not an
    // error.
    SetActive(transform.Find(relative), value);
}

// The result may be a component that was there before, with its settings as they were. Callers
// that need certain values have to set them in both cases.
Component* EngineExtension::TryAddComponent(SceneObject& object, const Class& kind)
{
    Component* there = object.GetComponent(kind);
    return there ? there : object.AddComponent(kind);
}

Component* EngineExtension::TryAddComponent(SceneObject& object, std::string_view kindName)
{
    Component* there = object.GetComponent(kindName);
    return there ? there : object.AddComponent(kindName);
}

Component* EngineExtension::GetComponentInChildrenDepth(SceneObject& object, const Class& kind, bool depth,
                                                        bool includeInactive)
{
    // Only this branch uses includeInactive. The loop below leaves out the object itself and
    // returns the first match in child order, whether or not that child is active.
    if (depth)
        return object.GetComponentInChildren(kind, includeInactive);
    for (Transform* child : object.transform()->children())
        if (Component* found = child->sceneObject()->GetComponent(kind))
            return found;
    return nullptr;
}

void EngineExtension::RemoveComponentIfExists(SceneObject& object, const Class& kind)
{
    // Takes away at most one component per call; if the object has two of the kind, the other
    // stays.
    Destroy(object.GetComponent(kind));
}

void EngineExtension::AddCanvas(SceneObject& object, int sortingOrder)
{
    auto* canvas = object.GetComponent<Canvas>();
    if (!canvas)
    {
        canvas = object.AddComponent<Canvas>();
        // Set only on a canvas created here. One that was already there keeps its own setting and
        // just gets the new order below.
        canvas->setOverrideSorting(true);
    }
    // Looks for an existing raycaster first, so calling AddCanvas again adds nothing and only
    // updates the sorting order.
    TryAddComponent<GraphicRaycaster>(object);
    canvas->setSortingOrder(sortingOrder);
}

// Offsets are measured from the anchors, so a rectangle that stops short of its upper right anchor
// has negative values here.
void EngineExtension::SetRectTransformOffsetMax(RectTransform& rect, float x, float y)
{
    rect.setOffsetMax({x, y});
}
void EngineExtension::SetRectTransformOffsetMin(RectTransform& rect, float x, float y)
{
    rect.setOffsetMin({x, y});
}
void EngineExtension::SetRectTransformAchoredPos(RectTransform& rect, float x, float y)
{
    rect.setAnchoredPosition({x, y});
}

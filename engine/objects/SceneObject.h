#pragma once

#include "engine/objects/Transform.h"

class Scene;

/// Object in a scene, with a transform, components that define its behaviour, and children. It lives until it
/// is destroyed or its scene closes.
class SceneObject final : public Object
{
    REGISTERED(SceneObject)

public:
    /// Creates an object in the active scene, or in that of the parent.
    static SceneObject* Make(std::string name = {}, Transform* parent = nullptr);
    /// Creates an object outside all scenes: the root of a template, in which no callbacks run.
    static Ref<SceneObject> MakeTemplate(std::string name);
    ~SceneObject() override;

    const std::string& name() const override { return m_name; }
    void setName(std::string name) override { m_name = std::move(name); }
    std::string tag = "Untagged";
    int layer() const { return m_layer; }
    void setLayer(int layer);
    void SetLayer(int layer, bool withChildren);

    Transform* transform() const { return m_transform; }
    /// Null for a template.
    Scene* scene() const { return m_scene; }
    bool isTemplate() const { return !m_scene; }

    /// Its own flag; `activeInHierarchy` combines all flags up to the root.
    bool activeSelf() const { return m_activeSelf; }
    bool activeInHierarchy() const;
    void SetActive(bool active);

    /// First component of a class, base class or interface, in the order added; null when there is none.
    Component* GetComponent(const Class& kind) const;
    Component* GetComponent(std::string_view typeName) const;
    template <class T>
    T* GetComponent() const
    {
        return detail::Target<T>(detail::HandleOf(GetComponent(ClassOf<T>())));
    }
    /// Adds a component. Its creation and enable callbacks run inside the call, `Start` later.
    Component* AddComponent(const Class& kind);
    Component* AddComponent(std::string_view typeName);
    template <class T>
    T* AddComponent()
    {
        return static_cast<T*>(AddComponent(ClassOf<T>()));
    }
    /// All components in the order added, the transform first.
    const std::vector<Component*>& components() const { return m_components; }
    std::vector<Ref<Component>> GetComponents(const Class& kind) const;

    /// Search down: itself first, then depth first in child order. Search up: itself first, then upwards.
    Component* GetComponentInChildren(const Class& kind, bool withInactive = false) const;
    Component* GetComponentInParent(const Class& kind, bool withInactive = false) const;
    std::vector<Ref<Component>> GetComponentsInChildren(const Class& kind, bool withInactive = false) const;
    template <class T>
    T* GetComponentInChildren(bool withInactive = false) const
    {
        return detail::Target<T>(detail::HandleOf(GetComponentInChildren(ClassOf<T>(), withInactive)));
    }
    template <class T>
    T* GetComponentInParent(bool withInactive = false) const
    {
        return detail::Target<T>(detail::HandleOf(GetComponentInParent(ClassOf<T>(), withInactive)));
    }
    /// Calls `visit` for each matching component, without allocating.
    template <class T, class F>
    void ForEachInChildren(bool withInactive, F&& visit) const
    {
        VisitChildren(ClassOf<T>(), withInactive,
                      [&](Component* found)
                      {
                          visit(*detail::Target<T>(found->handle()));
                          return true;
                      });
    }

    /// Destroyed at the end of this frame; look-ups skip it until then.
    bool isDestroyPending() const { return m_destroyPending; }

private:
    friend class Transform;
    friend class Component;
    friend class Scenes;
    friend struct Lifetime;
    friend class Copying;

    explicit SceneObject(std::string name);

    using Visit = const std::function<bool(Component*)>&;
    bool VisitChildren(const Class& kind, bool withInactive, Visit visit) const;
    bool VisitAll(const Class& kind, bool withInactive, Visit visit) const;

    /// Throws when the object was destroyed, so that code still running in it cannot add anything.
    void CheckNotEnded() const;
    void Attach(Component* component);
    void ReplaceTransform(const Class& kind);
    void Reparent(Transform* parent, bool keepWorld);
    /// Moves it to the end of a parent's children or a scene's roots, or out of all scenes. No callbacks run.
    void Move(Transform* parent, Scene* scene);
    void SetScene(Scene* scene);
    /// Updates the activity of everything below it, then runs the resulting callbacks.
    void UpdateActive();

    std::string m_name;
    Transform* m_transform = nullptr;
    std::vector<Component*> m_components;
    Scene* m_scene = nullptr;
    int m_layer = 0;
    bool m_activeSelf = true;
    bool m_active = false; ///< with all objects above it, in a scene
    bool m_destroyPending = false;
    bool m_ended = false; ///< has had its last callbacks, or they are running; never active again
};

template <class T>
T* Component::GetComponent() const
{
    return m_object ? m_object->GetComponent<T>() : nullptr;
}

template <class T>
T* Component::AddComponent()
{
    return m_object->AddComponent<T>();
}

/// Copies an object with everything below it. References inside it point into the copy, those to the
/// outside stay; assets are shared. The copy is called "Name(Clone)".
SceneObject* Instantiate(const SceneObject* original, Transform* parent = nullptr, bool keepWorld = false);
/// Copies a component's object; returns the copy of the component.
Component* Instantiate(const Component* original, Transform* parent = nullptr, bool keepWorld = false);
SceneObject* Instantiate(const SceneObject* original, Vector3 position, Quaternion rotation,
                         Transform* parent = nullptr);

#pragma once

#include "engine/objects/Transform.h"

class Scene;

/// A thing in a scene: a place, components that give it its behaviour, and children. It lives until it is
/// destroyed or its scene closes.
class SceneObject final : public Object
{
    REGISTERED(SceneObject)

public:
    /// In the active scene, or in the parent's.
    static SceneObject* Make(std::string name = {}, Transform* parent = nullptr);
    /// Outside all scenes: the root of a template, in which no callback ever runs.
    static Ref<SceneObject> MakeTemplate(std::string name);
    ~SceneObject() override;

    const std::string& name() const override { return m_name; }
    void setName(std::string name) override { m_name = std::move(name); }
    std::string tag = "Untagged";
    int layer() const { return m_layer; }
    void setLayer(int layer);
    void SetLayer(int layer, bool withChildren);

    Transform* transform() const { return m_transform; }
    /// None for a template.
    Scene* scene() const { return m_scene; }
    bool isTemplate() const { return !m_scene; }

    /// Its own flag, and the effect of all flags up to the root.
    bool activeSelf() const { return m_activeSelf; }
    bool activeInHierarchy() const;
    void SetActive(bool active);

    /// The first added that fits; none when there is none. A class, a base or an interface.
    Component* GetComponent(const Class& kind) const;
    Component* GetComponent(std::string_view typeName) const;
    template <class T>
    T* GetComponent() const
    {
        return detail::Target<T>(detail::HandleOf(GetComponent(ClassOf<T>())));
    }
    /// The component's creation and enable callbacks run in here, `Start` later.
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

    /// Below: itself first, then depth first in child order. Above: itself first, the nearest first.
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
    /// Calls `visit` for each fitting component; allocates nothing.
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

    /// Destroyed at the end of this frame, and passed over by look-ups until then.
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

    /// What still runs in an object that has ended cannot put new things into it.
    void CheckNotEnded() const;
    void Attach(Component* component);
    void ReplaceTransform(const Class& kind);
    void Reparent(Transform* parent, bool keepWorld);
    /// To the end of a parent's children, of a scene's roots, or out of all scenes. Runs no callback.
    void Move(Transform* parent, Scene* scene);
    void SetScene(Scene* scene);
    /// Recomputes what is active below, then runs the callbacks that follow from it.
    void UpdateActive();

    std::string m_name;
    Transform* m_transform = nullptr;
    std::vector<Component*> m_components;
    Scene* m_scene = nullptr;
    int m_layer = 0;
    std::uint16_t m_moveListeners = 0;
    bool m_activeSelf = true;
    bool m_active = false; ///< up to the root, in a scene
    bool m_destroyPending = false;
    bool m_ended = false; ///< gets its last callbacks or has had them, and is never active again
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

/// A copy of the object with everything below it. References inside it point into the copy, those to the
/// outside stay; assets are shared. Called "Name(Clone)".
SceneObject* Instantiate(const SceneObject* original, Transform* parent = nullptr, bool keepWorld = false);
/// The same for a component's object; gives the copy's component.
Component* Instantiate(const Component* original, Transform* parent = nullptr, bool keepWorld = false);
SceneObject* Instantiate(const SceneObject* original, Vector3 position, Quaternion rotation,
                         Transform* parent = nullptr);

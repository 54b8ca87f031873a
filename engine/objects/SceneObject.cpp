#include "engine/objects/SceneObject.h"

#include "engine/objects/Lifetime.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"

REGISTER(SceneObject, Object)
{
    c.Factory<&SceneObject::Make>({std::string(), nullptr});
    c.Field<&SceneObject::tag>("tag");
    c.Property<&SceneObject::layer, &SceneObject::setLayer>("layer");
    c.Property<&SceneObject::transform>("transform");
    c.Property<&SceneObject::scene>("scene");
    c.Property<&SceneObject::activeSelf>("activeSelf");
    c.Property<&SceneObject::activeInHierarchy>("activeInHierarchy");
    c.Operation<&SceneObject::SetActive>("SetActive");
    // Templates of the same names keep these from being picked by their address.
    c.Operation<[](SceneObject& self, const Class& kind) { return self.AddComponent(kind); }>("AddComponent");
    c.Operation<[](SceneObject& self, std::string_view kind) { return self.AddComponent(kind); }>(
        "AddComponent");
    c.Operation<[](SceneObject& self, const Class& kind) { return self.GetComponent(kind); }>("GetComponent");
    c.Operation<[](SceneObject& self, std::string_view kind) { return self.GetComponent(kind); }>(
        "GetComponent");
    c.Operation<&SceneObject::GetComponents>("GetComponents");
    c.Operation<[](SceneObject& self, const Class& kind, bool withInactive) {
        return self.GetComponentInChildren(kind, withInactive);
    }>("GetComponentInChildren", {false});
    c.Operation<[](SceneObject& self, const Class& kind, bool withInactive)
                { return self.GetComponentInParent(kind, withInactive); }>("GetComponentInParent", {false});
    c.Operation<&SceneObject::GetComponentsInChildren>("GetComponentsInChildren", {false});
    c.Operation<[](std::string_view name) { return Scenes::FindObject(name); }>("Find");
    c.Operation<[](std::string_view tag) { return Scenes::FindWithTag(tag); }>("FindWithTag");
    c.Operation<[](SceneObject* original, Transform* parent, bool keepWorld)
                { return Instantiate(original, parent, keepWorld); }>("Instantiate", {nullptr, false});
    c.Operation<[](SceneObject* object) { Scenes::Persist(object); }>("DontDestroyOnLoad");
}

SceneObject::SceneObject(std::string name) : m_name(std::move(name))
{
    Attach(m_transform = new Transform());
}

SceneObject* SceneObject::Make(std::string name, Transform* parent)
{
    auto* object = new SceneObject(std::move(name));
    if (parent)
    {
        object->m_isTemplate = parent->m_object->m_isTemplate;
        object->m_transform->Attach(parent, parent->m_children.size());
    }
    if (!object->m_isTemplate)
    {
        object->EnterScene(parent ? parent->m_object->m_scene : Scenes::active());
        object->UpdateActive();
    }
    return object;
}

Ref<SceneObject> SceneObject::MakeTemplate(std::string name)
{
    auto* object = new SceneObject(std::move(name));
    object->m_isTemplate = true;
    return Ref<SceneObject>::Adopt(object->handle());
}

SceneObject::~SceneObject()
{
    // Only a template still has anything here; the others were taken apart when they ended.
    if (m_components.empty())
        return;
    for (Transform* child : std::exchange(m_transform->m_children, {}))
        delete child->m_object;
    for (Component* component : m_components)
        delete component;
}

void SceneObject::setLayer(int layer)
{
    m_layer = layer & 31;
}

void SceneObject::SetLayer(int layer, bool withChildren)
{
    setLayer(layer);
    if (withChildren)
        for (Transform* child : m_transform->m_children)
            child->m_object->SetLayer(layer, true);
}

bool SceneObject::activeInHierarchy() const
{
    if (!m_isTemplate)
        return m_active;
    for (const Transform* at = m_transform; at; at = at->m_parent)
        if (!at->m_object->m_activeSelf)
            return false;
    return true;
}

void SceneObject::SetActive(bool active)
{
    if (m_activeSelf == active)
        return;
    m_activeSelf = active;
    UpdateActive();
}

void SceneObject::UpdateActive()
{
    SceneObject* self = this;
    if (!m_isTemplate && !destroyed())
        Lifetime::Update(std::span(&self, 1));
}

void SceneObject::Attach(Component* component)
{
    component->m_object = this;
    component->m_steps = component->classRecord().steps();
    m_moveListeners += (component->m_steps & StepMoved) != 0;
    m_components.push_back(component);
}

Component* SceneObject::AddComponent(const Class& kind)
{
    auto* made = dynamic_cast<Component*>(kind.Create());
    if (!made)
        throw std::invalid_argument(std::string(kind.name()) + " is not a component that can be added");
    if (auto* transform = dynamic_cast<Transform*>(made))
    {
        if (m_transform->classRecord().Is(kind)) // it has the wanted kind already
        {
            delete made;
            return m_transform;
        }
        Transform* old = m_transform;
        Attach(transform);
        m_components.pop_back();
        m_components.front() = transform;
        m_transform = transform;
        transform->Replace(*old);
        Lifetime::Free(*old);
    }
    else
        Attach(made);
    Ref<Component> guard(made);
    UpdateActive();
    return guard;
}

Component* SceneObject::AddComponent(std::string_view typeName)
{
    const Class* kind = Class::Find(typeName);
    if (!kind)
    {
        Log::Error("No class \"" + std::string(typeName) + "\" to add to \"" + m_name + "\"");
        return nullptr;
    }
    return AddComponent(*kind);
}

Component* SceneObject::GetComponent(const Class& kind) const
{
    for (Component* component : m_components)
        if (!component->m_ending && component->classRecord().Is(kind))
            return component;
    return nullptr;
}

Component* SceneObject::GetComponent(std::string_view typeName) const
{
    const Class* kind = Class::Find(typeName);
    return kind ? GetComponent(*kind) : nullptr;
}

std::vector<Ref<Component>> SceneObject::GetComponents(const Class& kind) const
{
    std::vector<Ref<Component>> found;
    for (Component* component : m_components)
        if (!component->m_ending && component->classRecord().Is(kind))
            found.emplace_back(component);
    return found;
}

bool SceneObject::VisitChildren(const Class& kind, bool withInactive, Visit visit) const
{
    if (m_ending || (!withInactive && !activeInHierarchy()))
        return true;
    for (std::size_t i = 0; i < m_components.size(); ++i)
        if (!m_components[i]->m_ending && m_components[i]->classRecord().Is(kind) && !visit(m_components[i]))
            return false;
    for (std::size_t i = 0; i < m_transform->m_children.size(); ++i)
        if (!m_transform->m_children[i]->m_object->VisitChildren(kind, withInactive, visit))
            return false;
    return true;
}

Component* SceneObject::GetComponentInChildren(const Class& kind, bool withInactive) const
{
    Component* first = nullptr;
    VisitChildren(kind, withInactive,
                  [&](Component* component)
                  {
                      first = component;
                      return false;
                  });
    return first;
}

std::vector<Ref<Component>> SceneObject::GetComponentsInChildren(const Class& kind, bool withInactive) const
{
    std::vector<Ref<Component>> found;
    VisitChildren(kind, withInactive,
                  [&](Component* component)
                  {
                      found.emplace_back(component);
                      return true;
                  });
    return found;
}

Component* SceneObject::GetComponentInParent(const Class& kind, bool withInactive) const
{
    for (const Transform* at = m_transform; at; at = at->m_parent)
        if (withInactive || at->m_object->activeInHierarchy())
            if (Component* found = at->m_object->GetComponent(kind))
                return found;
    return nullptr;
}

void SceneObject::Reparent(Transform* parent, bool keepWorld)
{
    Transform& self = *m_transform;
    Vector3 position = self.position(), scale = self.lossyScale();
    Quaternion rotation = self.rotation();

    Scene* scene = parent ? parent->m_object->m_scene : m_scene;
    if (m_scene && !self.m_parent)
        std::erase(m_scene->m_roots, this);
    self.Detach();
    self.Attach(parent, parent ? parent->m_children.size() : 0);
    self.Touch();
    if (!parent || scene != m_scene)
        EnterScene(scene);

    if (keepWorld)
    {
        self.setRotation(rotation);
        Vector3 around = parent ? parent->lossyScale() : c_one;
        for (int i = 0; i < 3; ++i)
            scale[i] = around[i] == 0 ? 0 : scale[i] / around[i];
        self.setLocalScale(scale);
        self.setPosition(position);
    }
    self.ParentWritten(keepWorld);
    UpdateActive();
    VisitChildren(ClassOf<Component>(), true,
                  [](Component* component)
                  {
                      if (component->m_steps & StepParentChanged)
                          Log::Guard([&] { component->OnParentChanged(); });
                      return true;
                  });
}

void SceneObject::EnterScene(Scene* scene)
{
    if (!m_transform->m_parent)
    {
        if (m_scene)
            std::erase(m_scene->m_roots, this);
        if (scene)
            scene->m_roots.push_back(this);
    }
    m_scene = scene;
    m_isTemplate = !scene;
    for (Transform* child : m_transform->m_children)
        child->m_object->EnterScene(scene);
}

int SceneObject::rootIndex() const
{
    if (!m_scene)
        return 0;
    auto& roots = m_scene->m_roots;
    return static_cast<int>(std::find(roots.begin(), roots.end(), this) - roots.begin());
}

void SceneObject::setRootIndex(int index)
{
    if (!m_scene)
        return;
    auto& roots = m_scene->m_roots;
    std::erase(roots, this);
    roots.insert(roots.begin() + std::clamp<int>(index, 0, roots.size()), this);
}

void SceneObject::NotifyMoved()
{
    if (m_moveListeners == 0)
        return;
    for (std::size_t i = 0; i < m_components.size(); ++i)
        if (m_components[i]->m_steps & StepMoved)
            m_components[i]->OnMoved();
}

#include "engine/objects/SceneObject.h"

#include "engine/objects/ActiveOverride.h"
#include "engine/objects/Lifetime.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"
#include "engine/objects/ScriptLine.h"
#include "engine/objects/TransformNeeds.h"

REGISTER(SceneObject, Object)
{
    c.Factory<&SceneObject::Make>({std::string(), nullptr});
    c.Field<&SceneObject::tag>("tag");
    c.Property<&SceneObject::layer, &SceneObject::setLayer>("layer");
    c.Property<&SceneObject::transform>("transform");
    c.Property<&SceneObject::scene>("scene");
    c.Property<&ActiveOverride::Told>("activeSelf");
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
}

SceneObject::SceneObject(std::string name) : m_name(std::move(name))
{
    Attach(m_transform = new Transform());
}

SceneObject* SceneObject::Make(std::string name, Transform* parent)
{
    Ref<SceneObject> object = MakeTemplate(std::move(name));
    object->Move(parent, parent ? parent->m_object->m_scene : Scenes::active());
    object->UpdateActive();
    return object;
}

Ref<SceneObject> SceneObject::MakeTemplate(std::string name)
{
    return Ref<SceneObject>::Adopt((new SceneObject(std::move(name)))->handle());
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
    if (layer & ~31)
        ScriptLine::Report("The layers go from 0 to 31, and not to " + std::to_string(layer));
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
    if (m_scene)
        return m_active;
    for (const Transform* at = m_transform; at; at = at->m_parent)
        if (!at->m_object->m_activeSelf)
            return false;
    return true;
}

void SceneObject::SetActive(bool active)
{
    m_activeSelf = ActiveOverride::Apply(*this, active);
    UpdateActive();
}

void SceneObject::UpdateActive()
{
    SceneObject* self = this;
    Lifetime::Update(std::span(&self, 1));
}

void SceneObject::CheckNotEnded() const
{
    if (destroyed())
        throw std::logic_error('"' + m_name + "\" has been destroyed and takes in nothing new");
}

void SceneObject::Attach(Component* component)
{
    component->m_object = this;
    component->m_steps = component->classRecord().steps();
    m_transform->m_moveListeners += (component->m_steps & StepMoved) != 0;
    m_components.push_back(component);
}

Component* SceneObject::AddComponent(const Class& kind)
{
    if (!kind.Is(ClassOf<Component>()) || kind.isAbstract())
        throw std::invalid_argument(std::string(kind.name()) + " is not a component that can be added");
    CheckNotEnded();
    if (kind.Is(ClassOf<Transform>()))
    {
        if (!m_transform->classRecord().Is(kind))
            ReplaceTransform(kind);
        return m_transform;
    }
    if (const Class* needed = TransformNeeds::Of(kind))
        AddComponent(*needed);
    Ref<Component> made = static_cast<Component*>(kind.Create());
    Attach(made);
    Lifetime::Begin(*made);
    return made;
}

void SceneObject::ReplaceTransform(const Class& kind)
{
    Transform* old = m_transform;
    Lifetime::RunLast(*old);
    old->m_moveListeners -= (old->m_steps & StepMoved) != 0;
    auto* transform = static_cast<Transform*>(kind.Create());
    Attach(transform);
    m_components.pop_back();
    m_components.front() = m_transform = transform;
    transform->m_enabled = old->m_enabled;
    transform->m_hasRoutines = old->m_hasRoutines;
    transform->Replace(*old);
    Lifetime::Free(*old);
    Lifetime::Begin(*transform);
}

Component* SceneObject::AddComponent(std::string_view typeName)
{
    const Class* kind = Class::Find(typeName);
    if (!kind)
    {
        ScriptLine::Report("No class \"" + std::string(typeName) + "\" to add to \"" + m_name + "\"");
        return nullptr;
    }
    return AddComponent(*kind);
}

Component* SceneObject::GetComponent(const Class& kind) const
{
    for (Component* component : m_components)
        if (!component->m_destroyPending && component->classRecord().Is(kind))
            return component;
    return nullptr;
}

Component* SceneObject::GetComponent(std::string_view typeName) const
{
    const Class* kind = Class::Find(typeName);
    if (!kind)
        ScriptLine::ReportMisspelt("No class \"" + std::string(typeName) + "\" to find on \"" + m_name +
                                   "\"");
    return kind ? GetComponent(*kind) : nullptr;
}

std::vector<Ref<Component>> SceneObject::GetComponents(const Class& kind) const
{
    std::vector<Ref<Component>> found;
    for (Component* component : m_components)
        if (!component->m_destroyPending && component->classRecord().Is(kind))
            found.emplace_back(component);
    return found;
}

bool SceneObject::VisitChildren(const Class& kind, bool withInactive, Visit visit) const
{
    return (!withInactive && !activeInHierarchy()) || VisitAll(kind, withInactive, visit);
}

bool SceneObject::VisitAll(const Class& kind, bool withInactive, Visit visit) const
{
    for (std::size_t i = 0; i < m_components.size(); ++i)
        if (!m_components[i]->m_destroyPending && m_components[i]->classRecord().Is(kind) &&
            !visit(m_components[i]))
            return false;
    const auto& children = m_transform->m_children;
    for (std::size_t i = 0; i < children.size(); ++i)
        if (const SceneObject& child = *children[i]->m_object;
            !child.m_destroyPending && (withInactive || child.m_activeSelf))
            if (!child.VisitAll(kind, withInactive, visit))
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
    Ref<SceneObject> guard(this); // callbacks may end it
    Transform& self = *m_transform;
    Vector3 position = self.position(), scale = self.lossyScale();
    Quaternion rotation = self.rotation();

    Move(parent, parent ? parent->m_object->m_scene : m_scene);
    self.Touch();
    if (keepWorld)
        self.PlaceInWorld(position, rotation, scale);
    self.ParentWritten(keepWorld);
    UpdateActive();
    if (isTemplate())
        return;

    std::vector<Ref<Component>> told;
    VisitAll(ClassOf<Component>(), true,
             [&](Component* component)
             {
                 if (component->m_steps & StepParentChanged && component->m_created)
                     told.emplace_back(component);
                 return true;
             });
    for (const Ref<Component>& component : told)
        if (component)
            Log::Guard([&] { component->OnParentChanged(); });
}

void SceneObject::Move(Transform* parent, Scene* scene)
{
    CheckNotEnded();
    if (parent)
        parent->m_object->CheckNotEnded();
    // A scene or a parent owns what stands in it, a template's root belongs to those who refer to it.
    Ref<SceneObject> guard(this);
    if (m_scene || m_transform->m_parent)
        handle()->Release();
    if (m_scene && !m_transform->m_parent)
        m_scene->m_roots.Remove(*m_transform);
    m_transform->Detach();
    if (parent || scene)
        handle()->Retain();
    m_transform->Attach(parent);
    if (scene && !parent)
        scene->m_roots.Add(*m_transform);
    SetScene(scene);
}

void SceneObject::SetScene(Scene* scene)
{
    if (m_scene == scene) // and so is all below
        return;
    m_scene = scene;
    for (Transform* child : m_transform->m_children)
        child->m_object->SetScene(scene);
}

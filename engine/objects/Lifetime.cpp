#include "engine/objects/Lifetime.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Scene.h"
#include "engine/objects/Scheduler.h"
#include "engine/objects/StepLists.h"

namespace
{
struct Pending
{
    Ref<Object> object;
    double due;
};

std::vector<Pending> s_pending;
/// Ended, but perhaps still running the step that ended them.
std::vector<Counted*> s_dead;
} // namespace

void Lifetime::Create(Component& component)
{
    if (component.m_created)
        return;
    component.m_created = true;
    if (component.m_steps & StepCreate)
        Log::Guard([&] { component.OnCreate(); });
}

void Lifetime::Disable(Component& component)
{
    component.m_running = false;
    StepLists::Leave(component);
    if (component.m_steps & StepDisable)
        Log::Guard([&] { component.OnDisable(); });
}

void Lifetime::Update(Component& component)
{
    bool wanted = component.m_enabled && component.m_created && !component.destroyed() &&
                  component.m_object && component.m_object->m_active;
    if (wanted == component.m_running)
        return;
    if (!wanted)
        return Disable(component);
    component.m_running = true;
    StepLists::Enter(component);
    if (component.m_steps & StepEnable)
        Log::Guard([&] { component.OnEnable(); });
}

void Lifetime::CollectActive(SceneObject& object, bool parentActive, std::vector<Ref<Component>>& changed)
{
    bool active = parentActive && object.m_activeSelf && !object.m_isTemplate;
    // Nothing below can differ when nothing changed here, unless components or children are new.
    object.m_active = active;
    for (Component* component : object.m_components)
    {
        if (active ? component->m_created && component->m_running == component->m_enabled
                   : !component->m_running && !component->m_hasRoutines)
            continue;
        if (component->m_steps == 0 && !component->m_hasRoutines)
        {
            component->m_created = true;
            component->m_running = active && component->m_enabled;
        }
        else
            changed.emplace_back(component);
    }
    for (Transform* child : object.m_transform->m_children)
        CollectActive(*child->m_object, active, changed);
}

void Lifetime::Update(std::span<SceneObject* const> objects)
{
    std::vector<Ref<Component>> changed;
    for (SceneObject* object : objects)
    {
        Transform* parent = object->m_transform->parent();
        CollectActive(*object, !parent || parent->m_object->m_active, changed);
    }
    if (changed.empty())
        return;
    for (const Ref<Component>& component : changed)
        if (component && component->m_object->m_active)
            Create(*component);
    for (const Ref<Component>& component : changed)
    {
        if (!component)
            continue;
        Update(*component);
        if (component && component->m_hasRoutines && !component->m_object->m_active)
            component->StopAllRoutines();
    }
}

void Lifetime::End(Component& component)
{
    if (component.destroyed())
        return;
    Ref<Component> guard(&component);
    SceneObject* object = component.m_object;
    if (component.m_running)
        Disable(component);
    if (component.m_created && component.m_steps & StepDestroy)
        Log::Guard([&] { component.OnDestroy(); });
    if (!guard) // it ended itself meanwhile
        return;
    if (component.m_hasRoutines)
        Scheduler::StopRoutines(component);
    if (component.m_hasCalls)
        Scheduler::CancelCalls(component);
    if (object)
    {
        std::erase(object->m_components, &component);
        object->m_moveListeners -= (component.m_steps & StepMoved) != 0;
    }
    else
        component.handle()->Retain(); // nobody owned it but its references
    Free(component);
}

void Lifetime::End(SceneObject& object)
{
    if (object.destroyed())
        return;
    Ref<SceneObject> guard(&object);
    object.m_ending = true;
    object.m_active = false;
    if (object.m_isTemplate && !object.m_transform->parent())
        object.handle()->Retain(); // nobody owned it but its references
    // Callbacks may add, remove and end components, so each pass takes a copy.
    std::vector<Ref<Component>> components(object.m_components.begin(), object.m_components.end());
    for (const Ref<Component>& component : components)
        if (component && component->m_running)
            Disable(*component);
    for (const Ref<Component>& component : components)
        if (component && component->m_created && component->m_steps & StepDestroy)
        {
            component->m_created = false;
            Log::Guard([&] { component->OnDestroy(); });
        }
    while (guard && !object.m_transform->m_children.empty())
        End(*object.m_transform->m_children.front()->m_object);
    if (!guard)
        return;

    object.m_transform->Detach();
    object.EnterScene(nullptr);
    for (Component* component : std::exchange(object.m_components, {}))
    {
        if (component->m_hasRoutines)
            Scheduler::StopRoutines(*component);
        if (component->m_hasCalls)
            Scheduler::CancelCalls(*component);
        Free(*component);
    }
    Free(object);
}

void Lifetime::End(Asset& asset)
{
    if (asset.destroyed())
        return;
    asset.handle()->Retain(); // for the memory, which goes later
    Free(asset);
}

void Lifetime::Free(Counted& ended)
{
    ended.Expire();
    s_dead.push_back(&ended);
}

void Lifetime::EndLater(Object* object, float delay)
{
    if (!object || object->destroyed())
        return;
    if (delay <= 0)
    {
        if (auto* sceneObject = dynamic_cast<SceneObject*>(object))
            sceneObject->m_ending = true;
        else if (auto* component = dynamic_cast<Component*>(object))
            component->m_ending = true;
    }
    s_pending.push_back({object, delay > 0 ? Clock::gameTime() + delay : 0});
}

void Lifetime::RunPending()
{
    for (std::size_t i = 0; i < s_pending.size(); ++i)
        if (s_pending[i].due <= Clock::gameTime())
        {
            Ref<Object> object = std::move(s_pending[i].object);
            DestroyNow(object);
        }
    std::erase_if(s_pending, [](const Pending& pending) { return !pending.object; });

    // A destructor may end more.
    while (!s_dead.empty())
        for (Counted* dead : std::exchange(s_dead, {}))
            delete dead;
}

void Destroy(Object* object, float delay)
{
    Lifetime::EndLater(object, delay);
}

void DestroyNow(Object* object)
{
    if (!object)
        return;
    if (auto* sceneObject = dynamic_cast<SceneObject*>(object))
        Lifetime::End(*sceneObject);
    else if (auto* asset = dynamic_cast<Asset*>(object))
        Lifetime::End(*asset);
    else if (auto* transform = dynamic_cast<Transform*>(object); transform && transform->sceneObject())
        Log::Error("The transform of \"" + transform->name() + "\" goes with its object only");
    else if (auto* component = dynamic_cast<Component*>(object))
        Lifetime::End(*component);
}

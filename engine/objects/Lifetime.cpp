/*
 * Creates, enables, disables and ends components and scene objects, and runs their callbacks. A
 * change of activity first goes down the hierarchy as flags, and callbacks run only after that. An
 * end has two stages: the handle expires at once, while the memory waits in a list until
 * RunLastPending. Ends asked for with Destroy wait in a list of their own, which RunPending works
 * through. A callback may end the very objects at hand, so the code holds them by Ref and tests
 * that again after each call.
 */
#include "engine/objects/Lifetime.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Scene.h"
#include "engine/objects/Scheduler.h"
#include "engine/objects/ScriptLine.h"
#include "engine/objects/StepLists.h"

namespace
{
// An end without delay has a due time of 0.
struct Pending
{
    Ref<Object> object;
    double due;
};

std::vector<Pending> s_pending;
/// Ended, but perhaps still running the code that ended them.
std::vector<Counted*> s_dead;
/// Their turn to be deleted; kept for its capacity.
std::vector<Counted*> s_deleted;

/// Runs a callback inside the call that brought it about, whose object it may end.
template <class F>
void Tell(F&& callback)
{
    CallInProgress call;
    // A std::exception from a callback is logged and stops here, so the steps after it still run.
    Log::Guard(callback);
}
} // namespace

void Lifetime::Create(Component& component)
{
    if (component.m_created)
        return;
    // Set before the callback, so that a nested call can't run OnCreate a second time.
    component.m_created = true;
    if (component.m_steps & StepCreate)
        Tell([&] { component.OnCreate(); });
}

void Lifetime::Disable(Component& component)
{
    // The component already counts as off, and has left the step lists, when OnDisable runs.
    component.m_running = false;
    StepLists::Leave(component);
    if (component.m_steps & StepDisable)
        Tell([&] { component.OnDisable(); });
}

void Lifetime::Update(Component& component)
{
    // Callbacks run only where this differs from m_running, so a repeated call changes nothing.
    bool wanted = component.m_enabled && component.m_created && !component.destroyed() &&
                  component.m_object && component.m_object->m_active;
    if (wanted == component.m_running)
        return;
    if (!wanted)
        return Disable(component);
    component.m_running = true;
    StepLists::Enter(component);
    if (component.m_steps & StepEnable)
        Tell([&] { component.OnEnable(); });
}

void Lifetime::Begin(Component& component)
{
    if (!component.m_object->m_active)
        return;
    Create(component);
    Update(component);
}

void Lifetime::CollectActive(SceneObject& object, bool parentActive, std::vector<Ref<Component>>& changed)
{
    // An object that is active itself still counts as inactive below an inactive parent.
    bool active = parentActive && object.m_activeSelf && !object.m_ended;
    if (object.m_active == active) // then nothing below differs either
        return;
    object.m_active = active;
    for (Component* component : object.m_components)
    {
        // These may have callbacks to run or routines to stop, which has to wait until the flags
        // of the whole tree are right.
        if (component->m_steps != 0 || component->m_hasRoutines)
            changed.emplace_back(component);
        else
        {
            // Nothing to call here, so the flags are settled at once. m_created stays set once the
            // object has been active.
            component->m_created |= active;
            component->m_running = active && component->m_enabled;
        }
    }
    for (Transform* child : object.m_transform->m_children)
        CollectActive(*child->m_object, active, changed);
}

void Lifetime::Update(std::span<SceneObject* const> objects)
{
    std::vector<Ref<Component>> changed;
    for (SceneObject* object : objects)
    {
        // In a scene that closes nothing begins any more, or a thing that each end makes anew would never end.
        Transform* parent = object->m_transform->parent();
        // A child goes by its parent, a root object by whether its scene is loaded.
        bool above = parent ? parent->m_object->m_active : object->m_scene && object->m_scene->isLoaded();
        bool before = object->m_active;
        CollectActive(*object, above, changed);
        if (object->m_active != before)
            object->m_transform->SiblingIndexWritten();
    }
    // All are created before the first is enabled, so OnEnable can count on its neighbours'
    // OnCreate. Activity is tested anew, since an earlier callback may have switched an object
    // off.
    for (const Ref<Component>& component : changed)
        if (component && component->m_object->m_active)
            Create(*component);
    for (const Ref<Component>& component : changed)
    {
        if (component)
            Update(*component);
        // Routines stop when the object is inactive; a component that is merely disabled keeps its
        // own. The Ref is tested again because Update may have ended the component.
        if (component && !component->m_object->m_active)
            component->StopAllRoutines();
    }
}

void Lifetime::RunLast(Component& component)
{
    if (component.m_running)
        Disable(component);
    // Clearing the flag first lets OnDestroy run once at most, and only for a component that was
    // created.
    if (std::exchange(component.m_created, false) && component.m_steps & StepDestroy)
        Tell([&] { component.OnDestroy(); });
}

void Lifetime::End(Component& component)
{
    if (component.destroyed())
        return;
    Ref<Component> guard(&component);
    RunLast(component);
    if (!guard) // it ended itself meanwhile
        return;
    component.StopAllRoutines();
    if (SceneObject* object = component.m_object)
    {
        std::erase(object->m_components, &component);
        // Takes off 1 if the component listened to moves, else 0, to keep the transform's count
        // right.
        object->m_transform->m_moveListeners -= (component.m_steps & StepMoved) != 0;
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
    // m_ended makes CollectActive treat the object as inactive, so no callback can switch it on
    // again while it ends.
    object.m_destroyPending = object.m_ended = true;
    object.m_active = false;
    // Callbacks may add, remove and end components, so each pass goes by a copy.
    std::vector<Ref<Component>> components(object.m_components.begin(), object.m_components.end());
    // Every running component is disabled before the first OnDestroy, and children end only after
    // the components of their parent.
    for (const Ref<Component>& component : components)
        if (component && component->m_running)
            Disable(*component);
    for (const Ref<Component>& component : components)
        if (component)
            RunLast(*component);
    for (const Ref<Component>& component : components)
        if (component)
            component->StopAllRoutines();
    // The first child is fetched anew each time because callbacks may change the list. The loop
    // relies on each ended child leaving it, which the Move to no parent below is for.
    while (guard && !object.m_transform->m_children.empty())
        End(*object.m_transform->m_children.front()->m_object);
    if (!guard) // it ended itself meanwhile
        return;

    object.Move(nullptr, nullptr);
    object.handle()->Retain(); // for the memory, which goes later
    // Goes by the list as it is now, not by the copy, and so includes components that callbacks
    // added.
    for (Component* component : std::exchange(object.m_components, {}))
        Free(*component);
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
    // From here on a Ref to the object tests as null, though its memory is still there.
    ended.Expire();
    s_dead.push_back(&ended);
}

void Lifetime::EndLater(Object* object, float delay)
{
    if (!object || object->destroyed() || !CanEnd(*object))
        return;
    // One that ends later is found until then: many are given their end when they begin.
    if (delay <= 0)
        MarkDestroyPending(*object);
    // With a delay of 2 at game time 10 it is due at 12.
    s_pending.push_back({object, delay > 0 ? Clock::gameTime() + delay : 0});
}

bool Lifetime::CanEnd(Object& object)
{
    // A transform without a scene object passes this test and may be ended by itself.
    auto* transform = dynamic_cast<Transform*>(&object);
    if (transform && transform->sceneObject())
        ScriptLine::Report("The transform of \"" + transform->name() + "\" goes with its object only");
    else if (dynamic_cast<Scene*>(&object))
        ScriptLine::Report("The scene \"" + object.name() + "\" can be unloaded, not destroyed");
    else
        return true;
    return false;
}

void Lifetime::MarkDestroyPending(Object& object)
{
    if (auto* sceneObject = dynamic_cast<SceneObject*>(&object))
        sceneObject->m_destroyPending = true;
    else if (auto* component = dynamic_cast<Component*>(&object))
        component->m_destroyPending = true;
}

void Lifetime::RunPending(bool isLast)
{
    // Goes by index and reads the size each time, since callbacks may add entries and so move the
    // vector's memory. Those that are due by then are handled in the same pass.
    for (std::size_t i = 0; i < s_pending.size(); ++i)
        if (const Pending& next = s_pending[i];
            Clock::HasCome(next.due) &&
            (isLast || !next.object || !Scheduler::WaitsForFrameEnd(*next.object)))
        {
            // Moved out before the call, which may invalidate `next`. The emptied entry is erased
            // after the loop, as are those whose object ended some other way.
            Ref<Object> object = std::move(s_pending[i].object);
            DestroyNow(object);
        }
    std::erase_if(s_pending, [](const Pending& pending) { return !pending.object; });
}

void Lifetime::RunLastPending()
{
    RunPending(true);
    // A destructor may end more.
    while (!s_dead.empty())
    {
        // Destructors add to s_dead, so the loop goes over the other list, and repeats until a
        // round brings nothing new.
        std::swap(s_dead, s_deleted);
        for (Counted* dead : s_deleted)
            delete dead;
        s_deleted.clear();
    }
}

void Lifetime::Clear()
{
    // Objects still waiting for their end are not ended by this; only memory of those already
    // ended is freed.
    s_pending.clear();
    RunLastPending();
}

void Destroy(Object* object, float delay)
{
    Lifetime::EndLater(object, delay);
}

void DestroyNow(Object* object)
{
    if (!object || !Lifetime::CanEnd(*object))
        return;
    // End returns at once for an object that is already destroyed, so a second call does nothing.
    if (auto* sceneObject = dynamic_cast<SceneObject*>(object))
        Lifetime::End(*sceneObject);
    else if (auto* component = dynamic_cast<Component*>(object))
        Lifetime::End(*component);
    else if (auto* asset = dynamic_cast<Asset*>(object))
        Lifetime::End(*asset);
}

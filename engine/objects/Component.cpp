/*
 * Connects a component to its scene object and passes its timed work on. Name, tag, transform and
 * look-ups come from the object, a change of the enabled flag is reported to `Lifetime`, and
 * routines and delayed calls go to `Scheduler`. Without an object the simple getters give null or
 * an empty string, while the look-ups registered for scripts throw.
 */
#include "engine/objects/Component.h"

#include "engine/objects/Clock.h"
#include "engine/objects/Lifetime.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scheduler.h"
#include "engine/objects/ScriptLine.h"

namespace
{
SceneObject& ObjectOf(const Component& component)
{
    if (SceneObject* object = component.sceneObject())
        return *object;
    throw std::logic_error("This " + std::string(component.classRecord().name()) +
                           " belongs to no scene object");
}
} // namespace

REGISTER(Component, Object)
{
    c.Property<&Component::sceneObject>("sceneObject");
    c.Property<&Component::transform>("transform");
    c.Property<&Component::tag>("tag");
    // Reads `isSwitchedOn` rather than `enabled`, so that a script gets back the value it set even
    // while something overrides it.
    c.Property<&Component::isSwitchedOn, &Component::setEnabled>("enabled");
    c.Property<&Component::isActiveAndEnabled>("isActiveAndEnabled");
    // The look-ups of its object.
    c.Operation<[](Component& self, const Class& kind) { return ObjectOf(self).GetComponent(kind); }>(
        "GetComponent");
    c.Operation<[](Component& self, std::string_view kind) { return ObjectOf(self).GetComponent(kind); }>(
        "GetComponent");
    c.Operation<[](Component& self, const Class& kind) { return ObjectOf(self).GetComponents(kind); }>(
        "GetComponents");
    c.Operation<[](Component& self, const Class& kind, bool withInactive) {
        return ObjectOf(self).GetComponentInChildren(kind, withInactive);
    }>("GetComponentInChildren", {false});
    c.Operation<[](Component& self, const Class& kind, bool withInactive) {
        return ObjectOf(self).GetComponentsInChildren(kind, withInactive);
    }>("GetComponentsInChildren", {false});
    c.Operation<[](Component& self, const Class& kind, bool withInactive) {
        return ObjectOf(self).GetComponentInParent(kind, withInactive);
    }>("GetComponentInParent", {false});
    c.Operation<&Component::StartRoutine>("StartRoutine");
    c.Operation<Overload<const Ref<Routine>&>(&Component::StopRoutine)>("StopRoutine");
    c.Operation<Overload<std::string_view>(&Component::StopRoutine)>("StopRoutine");
    c.Operation<&Component::StopAllRoutines>("StopAllRoutines");
    // The defaults stand for `interval` and `unscaled`; a script must pass the name and the delay.
    c.Operation<&Component::Invoke>("Invoke", {0.0, false});
    c.Operation<Overload<>(&Component::CancelInvoke)>("CancelInvoke");
    c.Operation<Overload<std::string_view>(&Component::CancelInvoke)>("CancelInvoke");
    c.Operation<&Component::IsInvoking>("IsInvoking");
}

Component::~Component() = default;

Transform* Component::transform() const
{
    return m_object ? m_object->transform() : nullptr;
}

const std::string& Component::name() const
{
    // Static, because the function returns a reference, which must stay valid without an object.
    static const std::string c_none;
    return m_object ? m_object->name() : c_none;
}

void Component::setName(std::string name)
{
    if (m_object)
        m_object->setName(std::move(name));
}

const std::string& Component::tag() const
{
    static const std::string c_none;
    return m_object ? m_object->tag : c_none;
}

void Component::setEnabled(bool enabled)
{
    // Stored before the update, so that `Lifetime` finds the new value.
    m_enabled = enabled;
    Lifetime::Update(*this);
}

Ref<Routine> Component::StartRoutine(Ref<Routine> routine)
{
    // A routine can be started only once; a second attempt gives null without a warning.
    if (!routine || routine->started())
        return nullptr;
    // The component's own enabled flag is not asked for: a disabled component on an active object
    // can start routines.
    if (!m_object || !m_object->m_active || destroyed())
    {
        const std::string problem = "Cannot start a routine on \"" + name() + "\", which is inactive";
        // The plain log is used only if `ScriptLine::Warn` returns false, so the problem is not
        // reported twice.
        if (!ScriptLine::Warn(problem))
            Log::Warning(problem);
        return nullptr;
    }
    // Set before the routine begins, since its first step runs at once and may call
    // `StopAllRoutines`, which does nothing without the flag.
    m_hasRoutines = true;
    Scheduler::Begin(*routine, *this);
    return routine;
}

void Component::StopRoutine(const Ref<Routine>& routine)
{
    if (routine)
        routine->Stop();
}

void Component::StopRoutine(std::string_view name)
{
    // `m_hasRoutines` stays set, as routines with other names may still run.
    Scheduler::StopRoutines(*this, name);
}

void Component::StopAllRoutines()
{
    // Skips the scheduler if no routine was started since the last call. The flag is cleared
    // first, so a routine started during the stopping sets it again.
    if (std::exchange(m_hasRoutines, false))
        Scheduler::StopRoutines(*this);
}

void Component::Invoke(std::string operation, float seconds, float interval, bool unscaled)
{
    double now = unscaled ? Clock::unscaledTime() : Clock::gameTime();
    // The moment is absolute: a delay of 2 at time 10 is due at 12. The flag goes along because
    // that number only has a meaning on the clock it was taken from.
    Scheduler::Add({this, std::move(operation), now + seconds, interval, unscaled});
}

void Component::CancelInvoke()
{
    Scheduler::CancelCalls(*this);
}
void Component::CancelInvoke(std::string_view operation)
{
    Scheduler::CancelCalls(*this, operation);
}
bool Component::IsInvoking(std::string_view operation) const
{
    return Scheduler::HasCall(*this, operation);
}

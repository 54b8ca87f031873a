/*
 * Calls a function once the object of a disabled component is inactive: at once if it already is,
 * else from a destructor in a coroutine that waits without end and is torn down with the object's
 * deactivation.
 */
#include "engine/animation/Deactivation.h"

#include "engine/objects/SceneObject.h"

namespace
{
/// Routines outlast their component's disabling and end with its object's deactivation.
Ref<Routine> Watch(Ref<SceneObject> object, std::function<void()> call)
{
    struct AtTheEnd
    {
        const Ref<SceneObject>& object;
        const std::function<void()>& call;

        ~AtTheEnd()
        {
            // Stopping the routine on an active object also gets here, and must not call the
            // function.
            if (object && !object->activeInHierarchy())
                call();
        }
    } atTheEnd{object, call};
    co_await Seconds(INFINITY);
}
} // namespace

Ref<Routine> WhenDeactivated(Component& disabled, std::function<void()> call)
{
    if (disabled.sceneObject()->activeInHierarchy())
        return disabled.StartRoutine(Watch(disabled.sceneObject(), std::move(call)));
    call();
    return nullptr;
}

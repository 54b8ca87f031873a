/*
 * Lets scripts have a callback run after a wait. Both overloads end in CallAfter, a small
 * coroutine that is started on this component.
 */
#include "client/core/LuaCoroutine.h"

#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

REGISTER(LuaCoroutine, Component)
{
    c.Operation<Overload<Ref<Waitable>, Action<>>(&LuaCoroutine::YieldAndCallback)>("YieldAndCallback");
    c.Operation<Overload<Wait, Action<>>(&LuaCoroutine::YieldAndCallback)>("YieldAndCallback");
}

namespace
{
// Takes both arguments by value because the coroutine outlives the call that starts it.
Ref<Routine> CallAfter(Wait wait, Action<> callback)
{
    co_await wait;
    callback();
}
} // namespace

void LuaCoroutine::Start()
{
    sceneObject()->hidden = true;
}

void LuaCoroutine::YieldAndCallback(Ref<Waitable> to_yield, Action<> callback)
{
    if (Ref<Routine> routine = dynamic_cast<Routine*>(to_yield.get()))
        StartRoutine(routine);
    // A null object waits for the next frame instead, so the callback does not run within this
    // call.
    YieldAndCallback(to_yield ? Wait{Wait::Done, 0, to_yield} : NextFrame(), std::move(callback));
}

void LuaCoroutine::YieldAndCallback(Wait to_yield, Action<> callback)
{
    StartRoutine(CallAfter(std::move(to_yield), std::move(callback)));
}

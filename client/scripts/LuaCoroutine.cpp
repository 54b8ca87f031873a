#include "client/scripts/LuaCoroutine.h"

#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

REGISTER(LuaCoroutine, Component)
{
    c.Operation<Overload<Ref<Waitable>, Action<>>(&LuaCoroutine::YieldAndCallback)>("YieldAndCallback");
    c.Operation<Overload<Wait, Action<>>(&LuaCoroutine::YieldAndCallback)>("YieldAndCallback");
    c.Operation<Overload<double, Action<>>(&LuaCoroutine::YieldAndCallback)>("YieldAndCallback");
}

namespace
{
template <class Operation>
Ref<Routine> CallAfter(Operation operation, Action<> callback)
{
    co_await operation;
    callback();
}
} // namespace

void LuaCoroutine::Start()
{
    sceneObject()->hidden = true;
}

void LuaCoroutine::YieldAndCallback(Ref<Waitable> to_yield, Action<> callback)
{
    Ref<Routine> routine = dynamic_cast<Routine*>(to_yield.get());
    if (!routine)
        return YieldAndCallback(to_yield ? Wait{Wait::Done, 0, to_yield} : NextFrame(), std::move(callback));
    StartRoutine(routine);
    StartRoutine(CallAfter(routine, std::move(callback)));
}

void LuaCoroutine::YieldAndCallback(Wait to_yield, Action<> callback)
{
    StartRoutine(CallAfter(std::move(to_yield), std::move(callback)));
}

void LuaCoroutine::YieldAndCallback(double, Action<> callback)
{
    YieldAndCallback(NextFrame(), std::move(callback));
}

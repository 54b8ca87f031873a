#pragma once

#include "engine/objects/Action.h"
#include "engine/objects/Component.h"

/// Lets scripts wait for anything that takes several frames.
class LuaCoroutine : public Component
{
    REGISTERED(LuaCoroutine)

public:
    /// Calls back once the operation is over. A routine is started for it; none stands for the next frame.
    void YieldAndCallback(Ref<Waitable> to_yield, Action<> callback);
    void YieldAndCallback(Wait to_yield, Action<> callback);
    /// Any number stands for the next frame, as with routines.
    void YieldAndCallback(double to_yield, Action<> callback);

protected:
    void Start() override;
};

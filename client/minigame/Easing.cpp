// The curves by the names that the mini-game's scripts know.

#include "engine/lua/LuaState.h"
#include "engine/objects/Register.h"
#include "engine/tweening/Ease.h"

namespace TinyGame
{
// Gives scripts the easing curves in two ways: `DoEasing` takes the kind as an argument, while
// `Curve` fixes it at compile time, so that each kind yields a function of `x` alone that can be
// registered under its own name.
struct Easing
{
    REGISTERED_VALUE(Easing)

    template <::Ease Kind>
    static float Curve(float x)
    {
        return static_cast<float>(Eased(Kind, x));
    }
    static float DoEasing(::Ease easeType, float x) { return static_cast<float>(Eased(easeType, x)); }
};
} // namespace TinyGame

using namespace TinyGame;

REGISTER(Easing)
{
    c.Operation<&Easing::DoEasing>("DoEasing");
    c.Property<[] { return LuaState::Get<LuaValue>("native.Ease"); }>("Ease");
#define CURVE(name) c.Operation<&Easing::Curve<::Ease::name>>("Ease" #name)
// `CURVES(Sine)` registers "EaseInSine", "EaseOutSine" and "EaseInOutSine". Each name must exist
// in `::Ease`, as it also picks the enumerator.
#define CURVES(name)                                                                                         \
    CURVE(In##name);                                                                                         \
    CURVE(Out##name);                                                                                        \
    CURVE(InOut##name)
    // Linear has no in and out forms, so it is registered singly.
    CURVE(Linear);
    CURVES(Sine);
    CURVES(Quad);
    CURVES(Cubic);
    CURVES(Quart);
    CURVES(Quint);
    CURVES(Expo);
    CURVES(Circ);
    CURVES(Elastic);
    CURVES(Back);
    CURVES(Bounce);
#undef CURVES
#undef CURVE
}

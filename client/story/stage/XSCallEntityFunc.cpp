/*
 * Turns text arguments into numbers once at the start and passes them to a script function of the
 * player through the game interface.
 */
#include "client/story/stage/XSCallEntityFunc.h"

#include "client/core/XSInterface.h"
#include "client/story/tracks/Decimal.h"
#include "engine/objects/Register.h"

REGISTER_ENUM(XSCallEntityFunc::EntiyFun)
{
    c.Value("SetPositionToServer", XSCallEntityFunc::EntiyFun::SetPositionToServer);
    c.Value("SetRotationV", XSCallEntityFunc::EntiyFun::SetRotationV);
}

REGISTER(XSCallEntityFunc, Component)
{
    c.Field<&XSCallEntityFunc::func>("func");
    c.Field<&XSCallEntityFunc::args>("args");
}

void XSCallEntityFunc::Start()
{
    XSInterface::GameInterface* game = XSInterface::gameInterface.get();
    if (!game)
        return;
    // Text that cannot be read as a number counts as 0. Rounding to float first means that "0.1"
    // arrives as about 0.100000001.
    const auto number = [this](std::size_t i) -> Value
    { return static_cast<double>(static_cast<float>(ReadDecimal(args[i]).value_or(0))); };
    // A count of arguments that does not fit the chosen function calls nothing.
    if (func == EntiyFun::SetPositionToServer && args.size() == 3)
    {
        game->CallEntityFunction("SetPosition", {number(0), number(1), number(2)});
        game->CallEntityFunction("SendPosToServer", {});
    }
    else if (func == EntiyFun::SetRotationV && args.size() == 1)
        game->CallEntityFunction("SetRotationV", {std::int64_t(0), number(0), std::int64_t(0)}, true);
}

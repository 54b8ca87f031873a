#include "client/scene/triggers/CreateRandomGoods.h"

#include "engine/objects/Register.h"

REGISTER(CreateRandomGoods, Component)
{
    c.Field<&CreateRandomGoods::objs>("objs");
    c.Field<&CreateRandomGoods::node>("node");
    c.Field<&CreateRandomGoods::time>("time");
    c.Field<&CreateRandomGoods::randomNum>("randomNum");
    c.Field<&CreateRandomGoods::isStart>("isStart");
    c.Field<&CreateRandomGoods::methodIndex>("methodIndex");
    c.Field<&CreateRandomGoods::holeTime>("holeTime");
}

#include "engine/objects/Object.h"

#include "engine/objects/Register.h"

std::atomic<int> Object::s_lastId = 0;

REGISTER(Counted) {}

REGISTER(Object, Counted)
{
    c.Property<&Object::name, &Object::setName>("name");
    c.Property<&Object::id>("id");
    c.Field<&Object::hidden>("hidden", Marks::ReadWrite);
    c.Operation<&Object::ToString>("ToString");
    c.Operation<&Destroy>("Destroy", {0.0});
    c.Operation<&DestroyNow>("DestroyNow");
}

REGISTER(Asset, Object) {}

void detail::ThrowNone(const Class& wanted)
{
    throw std::invalid_argument(std::string(wanted.name()) + " expected, got none");
}

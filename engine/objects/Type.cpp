/*
 * Falls back to plain byte operations for types without functions of their own; Assign needs a
 * target already constructed.
 */
#include "engine/objects/Type.h"

void Type::Construct(void* to) const
{
    if (construct)
        construct(to);
    else
        std::memset(to, 0, size);
}

void Type::Assign(void* to, const void* from) const
{
    if (copy)
        copy(to, from);
    else
        std::memcpy(to, from, size);
}

void Type::Destroy(void* at) const
{
    if (destroy)
        destroy(at);
}

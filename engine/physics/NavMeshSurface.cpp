/*
 * Registers the component with its one field, the area.
 */
#include "engine/physics/NavMeshSurface.h"

#include "engine/objects/Register.h"

REGISTER(NavMeshSurface, Component)
{
    c.Field<&NavMeshSurface::area>("area");
}

/*
 * Registers the two mask fields by name; the class just holds data.
 */
#include "engine/physics/PlatformEffector2D.h"

#include "engine/objects/Register.h"

REGISTER(PlatformEffector2D, Component)
{
    c.Field<&PlatformEffector2D::useColliderMask>("useColliderMask");
    c.Field<&PlatformEffector2D::colliderMask>("colliderMask");
}

/*
 * On creation, finds the link on its own object, which may have none, and turns a box collider
 * into a trigger, so that it reports touches without blocking the way.
 */
#include "client/scene/jumps/SkipTriggerScript.h"

#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"
#include "engine/physics/BoxCollider.h"

REGISTER(SkipTriggerScript, Component)
{
    c.Field<&SkipTriggerScript::jumpIdForward>("jumpIdForward");
    c.Field<&SkipTriggerScript::jumpIdBack>("jumpIdBack");
    c.Field<&SkipTriggerScript::offLink>("offLink", Marks::Read);
}

void SkipTriggerScript::OnCreate()
{
    offLink = GetComponent<OffMeshLink>();
    if (auto* box = GetComponent<BoxCollider>())
        box->setTrigger(true);
}

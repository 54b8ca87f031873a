/*
 * Registers the jump values and collider callbacks of GMEntityHost for scripts, and drops the
 * listeners when the component is destroyed.
 */
#include "client/world/entities/GMEntityHost.h"

#include "engine/objects/Register.h"

using namespace RirUdero;

REGISTER(GMEntityHost, Component)
{
    c.Field<&GMEntityHost::jumpPower>("jumpPower");
    c.Field<&GMEntityHost::jumpTime>("jumpTime");
    c.Callback<&GMEntityHost::onControllerColliderHit>("onControllerColliderHit");
    c.Callback<&GMEntityHost::onControllerColliderTriggerEnter>("onControllerColliderTriggerEnter");
}

void GMEntityHost::OnDestroy()
{
    // Listeners must not stay attached beyond the component's life.
    onControllerColliderHit = nullptr;
    onControllerColliderTriggerEnter = nullptr;
}

/*
 * Raises a callback once the manager has been enabled for a frame and nothing holds it back.
 */
#include "engine/animation/SpringManager.h"

#include "engine/objects/Register.h"
#include "engine/objects/Transform.h"

REGISTER(SpringBone, Component)
{
    c.Field<&SpringBone::child>("child");
    c.Field<&SpringBone::stiffness>("stiffness");
    c.Field<&SpringBone::drag>("drag");
    c.Field<&SpringBone::radius>("radius");
}

REGISTER(SpringManager, Component)
{
    c.Field<&SpringManager::bones>("bones");
    c.Field<&SpringManager::waitForInit>("waitForInit");
    c.Callback<&SpringManager::onInitialised>("onInitialised");
}

void SpringManager::OnEnable()
{
    m_telling = StartRoutine(TellInitialised());
}

void SpringManager::OnDisable()
{
    // Disabling in time cancels the callback; enabling again starts a new wait.
    StopRoutine(m_telling);
}

Ref<Routine> SpringManager::TellInitialised()
{
    // Waits for one frame even if the flag is already clear.
    do
        co_await NextFrame();
    while (waitForInit);
    onInitialised.Raise();
}

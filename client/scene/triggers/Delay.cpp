#include "client/scene/triggers/Delay.h"

#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

REGISTER(Delay, Component)
{
    c.Field<&Delay::delayTime>("delayTime");
    c.Operation<&Delay::Show>("Show");
}

void Delay::Start()
{
    Invoke("Show", delayTime); // goes on while the object is inactive
    sceneObject()->SetActive(false);
}

void Delay::Show()
{
    sceneObject()->SetActive(true);
}

#include "client/scene/triggers/ObjActiveTrigger.h"

#include "engine/objects/Register.h"

REGISTER(ObjActiveTrigger, Trigger)
{
    c.Field<&ObjActiveTrigger::showObjs>("showObjs");
    c.Field<&ObjActiveTrigger::hideObjs>("hideObjs");
    c.Callback<&ObjActiveTrigger::enterCompleted>("enterCompleted");
    c.Callback<&ObjActiveTrigger::exitCompleted>("exitCompleted");
}

void ObjActiveTrigger::Execute(TriggerMode mode, Collider* other)
{
    curState = mode;
    Trigger::Execute(mode, other);
    bolTween = true;
}

void ObjActiveTrigger::Update()
{
    if (!std::exchange(bolTween, false))
        return;
    const bool isInside = curState == TriggerMode::Enter;
    const auto set = [](std::vector<Ref<SceneObject>> objects, bool active) // they may change the list
    {
        for (const Ref<SceneObject>& object : objects)
            if (object)
                object->SetActive(active);
    };
    set(showObjs, isInside);
    set(hideObjs, !isInside);
    const Action<> completed = isInside ? enterCompleted : exitCompleted;
    Dead();
    completed.Raise();
}

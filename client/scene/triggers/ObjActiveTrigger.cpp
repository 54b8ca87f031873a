#include "client/scene/triggers/ObjActiveTrigger.h"

#include "engine/objects/Clock.h"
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
    m_hasVisitor = mode == TriggerMode::Enter && other;
    m_doubtedSince.reset();
}

void ObjActiveTrigger::OnEnable()
{
    Trigger::OnEnable();
    if (m_hasVisitor && mode == TriggerMode::EnterExit && triggerCount == -1)
        m_doubtedSince = Clock::gameTime();
}

void ObjActiveTrigger::Update()
{
    // Who stood inside enters again with the next physics step, unless he went elsewhere meanwhile.
    if (m_doubtedSince && Clock::gameTime() > *m_doubtedSince + Clock::fixedStep())
        Execute(TriggerMode::Exit, nullptr);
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

#pragma once

#include "client/scene/triggers/Trigger.h"
#include "engine/objects/Action.h"

/// Shows some objects and hides others while an object is inside.
class ObjActiveTrigger : public Trigger
{
    REGISTERED(ObjActiveTrigger)

public:
    std::vector<Ref<SceneObject>> showObjs, hideObjs;
    Action<> enterCompleted, exitCompleted;

    void Execute(TriggerMode mode, Collider* other) override;

protected:
    void OnEnable() override;
    void Update() override;

private:
    bool bolTween = false; ///< pending until the next frame
    TriggerMode curState = TriggerMode::Exit;
    bool m_hasVisitor = false;
    std::optional<double> m_doubtedSince; ///< game time since when the visitor may be elsewhere
};

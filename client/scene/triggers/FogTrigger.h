#pragma once

#include "client/scene/triggers/Trigger.h"

/// Changes the scene's fog while an object is inside.
class FogTrigger : public Trigger
{
    REGISTERED(FogTrigger)

public:
    float targetStartDistance = 0, targetEndDistance = 0;
    Color targetColor = c_white;
    float fadeSpeed = 10; ///< fraction of the change per second

    void Execute(TriggerMode mode, Collider* other) override;

protected:
    void OnCreate() override;
    void LateUpdate() override; ///< after the update of the scene's look

private:
    // Fog before the change
    float m_fogStartDis = 0, m_fogEndDis = 0;
    Color m_oldColor;

    bool bolTween = false;
    bool m_isInside = false;
    float m_start = 0, m_end = 0;            ///< present distances
    float countStarDis = 0, countEndDis = 0; ///< target distances
};

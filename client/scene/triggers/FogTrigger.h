#pragma once

#include "client/scene/triggers/Trigger.h"

/// Changes its scene's fog while something is inside.
class FogTrigger : public Trigger
{
    REGISTERED(FogTrigger)

public:
    float targetStartDistance = 0, targetEndDistance = 0;
    Color targetColor = c_white;
    float fadeSpeed = 10; ///< share of the way a second

    void Execute(TriggerMode mode, Collider* other) override;

protected:
    void OnCreate() override;
    void LateUpdate() override; ///< after the scene's look

private:
    // The fog before.
    float m_fogStartDis = 0, m_fogEndDis = 0;
    Color m_oldColor;

    bool bolTween = false;
    bool m_isInside = false;
    float m_start = 0, m_end = 0;            ///< how far the fade is
    float countStarDis = 0, countEndDis = 0; ///< the distances that it fades to
};

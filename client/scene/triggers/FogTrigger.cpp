#include "client/scene/triggers/FogTrigger.h"

#include "client/scene/triggers/Approach.h"
#include "engine/objects/Register.h"
#include "engine/rendering/light/Environment.h"

REGISTER(FogTrigger, Trigger)
{
    c.Field<&FogTrigger::targetStartDistance>("targetStartDistance");
    c.Field<&FogTrigger::targetEndDistance>("targetEndDistance");
    c.Field<&FogTrigger::targetColor>("targetColor");
    c.Field<&FogTrigger::fadeSpeed>("fadeSpeed");
}

void FogTrigger::OnCreate()
{
    mode = TriggerMode::EnterExit;
    const Environment& fog = Environment::Of(*this);
    m_fogStartDis = fog.fogStart;
    m_fogEndDis = fog.fogEnd;
    m_oldColor = fog.fogColor;
}

void FogTrigger::Execute(TriggerMode mode, Collider* other)
{
    Trigger::Execute(mode, other);
    const bool isInside = mode == TriggerMode::Enter;
    countStarDis = isInside ? targetStartDistance : m_fogStartDis;
    countEndDis = isInside ? targetEndDistance : m_fogEndDis;
    Environment::Of(*this).fogColor = isInside ? targetColor : m_oldColor;
    bolTween = true;
}

void FogTrigger::Update()
{
    if (!bolTween)
        return;
    Environment& fog = Environment::Of(*this);
    const bool isStartThere = Approach(fog.fogStart, countStarDis, fadeSpeed);
    if (!Approach(fog.fogEnd, countEndDis, fadeSpeed) || !isStartThere)
        return;
    bolTween = false;
    Dead();
}

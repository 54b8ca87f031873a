#include "client/scene/triggers/FogTrigger.h"

#include "client/scene/look/XEnvironmentSetting.h"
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

/// Returns whether the scene has an environment setting, which would overwrite restored fog.
static bool HasLook(const Component& component)
{
    const XEnvironmentSetting* setting = XEnvironmentSetting::current();
    return setting && setting->sceneObject()->scene() == component.sceneObject()->scene();
}

void FogTrigger::Execute(TriggerMode mode, Collider* other)
{
    Trigger::Execute(mode, other);
    m_isInside = mode == TriggerMode::Enter;
    countStarDis = m_isInside ? targetStartDistance : m_fogStartDis;
    countEndDis = m_isInside ? targetEndDistance : m_fogEndDis;
    Environment& fog = Environment::Of(*this);
    m_start = fog.fogStart;
    m_end = fog.fogEnd;
    if (m_isInside || !HasLook(*this))
        fog.fogColor = m_isInside ? targetColor : m_oldColor;
    bolTween = true;
}

void FogTrigger::LateUpdate()
{
    if (!bolTween)
        return;
    const bool hasLook = HasLook(*this);
    if (m_isInside || !hasLook) // otherwise the environment setting restores its present fog itself
    {
        const bool isStartThere = Approach(m_start, countStarDis, fadeSpeed);
        const bool isEndThere = Approach(m_end, countEndDis, fadeSpeed);
        Environment& fog = Environment::Of(*this);
        fog.fogStart = m_start;
        fog.fogEnd = m_end;
        if (hasLook)
            fog.fogColor = targetColor;
        const bool holdsOn = hasLook && triggerCount != 0; // until the object leaves
        if (!isStartThere || !isEndThere || holdsOn)
            return;
    }
    bolTween = false;
    Dead();
}

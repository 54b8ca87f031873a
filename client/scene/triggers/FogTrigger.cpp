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

void FogTrigger::Execute(TriggerMode mode, Collider* other)
{
    Trigger::Execute(mode, other);
    if (mode == TriggerMode::Enter)
        m_visitors.emplace_back(other ? static_cast<Component*>(other) : this);
    else
        std::erase_if(m_visitors, [&](const auto& visitor) { return !other || visitor == other; });
    bolTween = true;
}

void FogTrigger::LateUpdate()
{
    if (HeedNewPlayer())
        std::erase_if(m_visitors, [this](const auto& visitor) { return visitor != this; });
    if (!bolTween)
        return;
    if (triggerCount != 0) // nobody tells when a visitor is removed
        std::erase_if(m_visitors,
                      [](const auto& visitor) { return !visitor || !visitor->isActiveAndEnabled(); });
    const bool isInside = !m_visitors.empty();
    const bool isThere = Approach(m_weight, isInside, fadeSpeed);
    Environment& fog = Environment::Of(*this);
    constexpr int c_belowStories = -1;
    fog.fogStart.Set(*this, targetStartDistance, m_weight, c_belowStories);
    fog.fogEnd.Set(*this, targetEndDistance, m_weight, c_belowStories);
    fog.fogColor.Set(*this, targetColor, isInside, c_belowStories);
    if (!isThere || (isInside && triggerCount != 0))
        return;
    End();
    Dead();
}

/// After the last use, the fog of the area becomes that of the scene.
void FogTrigger::End()
{
    Environment& fog = Environment::Of(*this);
    if (triggerCount == 0 && !m_visitors.empty())
    {
        fog.fogStart = targetStartDistance;
        fog.fogEnd = targetEndDistance;
        fog.fogColor = targetColor;
    }
    fog.Release(*this);
    m_visitors.clear();
    m_weight = 0;
    bolTween = false;
}

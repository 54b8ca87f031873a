/*
 * Passes the quality level on to the water components of the same object. Both kinds are looked up
 * once on creation, and either may be absent. The component then listens for quality changes until
 * it is destroyed, and applies the current level at once, as no change may follow.
 */
#include "client/scene/quality/WaterQuality.h"

#include "engine/objects/Register.h"

using QualityLevel = QualityManager::QualityLevel;

REGISTER(WaterQuality, Component)
{
    c.Field<&WaterQuality::isUI>("isUI");
    c.Operation<&WaterQuality::UpdateQuality>("UpdateQuality");
}

void WaterQuality::OnCreate()
{
    m_Water = GetComponent<BasicWater>();
    m_Water2 = GetComponent<ReflectiveWater>();
    if (isUI && m_Water2)
        m_Water2->fog = false;
    QualityManager::onChange.Add(this, &WaterQuality::OnQualityChange);
    UpdateQuality();
}

void WaterQuality::OnDestroy()
{
    // Takes back the entry made on creation, so that the manager does not call a destroyed
    // component.
    QualityManager::onChange.Remove(this, &WaterQuality::OnQualityChange);
}

void WaterQuality::UpdateQuality()
{
    const QualityLevel level = QualityManager::currentLevel();
    // Low, medium and high; or simple, reflective and refractive.
    const int step = level >= QualityLevel::High ? 2 : level == QualityLevel::Middle ? 1 : 0;
    // Both kinds take the same step: `High` and above give 2, `Middle` gives 1, and everything
    // else gives 0.
    if (m_Water)
        m_Water->quality = step;
    if (m_Water2)
        m_Water2->renderMode = step;
}

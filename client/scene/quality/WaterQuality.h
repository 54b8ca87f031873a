#pragma once

#include "client/core/QualityManager.h"
#include "engine/rendering/renderers/ReflectiveWater.h"
#include "engine/rendering/stored/BasicWater.h"

/// Fits the water beside it to the quality level.
class WaterQuality : public Component
{
    REGISTERED(WaterQuality)

public:
    bool isUI = false; ///< shown in the interface, where there is no fog

    void UpdateQuality();

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void OnQualityChange(QualityManager::QualityLevel, QualityManager::QualityLevel) { UpdateQuality(); }

    Ref<BasicWater> m_Water;
    Ref<ReflectiveWater> m_Water2;
};

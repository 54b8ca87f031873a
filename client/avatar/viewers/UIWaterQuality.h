#pragma once

#include "client/core/QualityManager.h"
#include "engine/rendering/renderers/ReflectiveWater.h"

/// Fits the reflections of a view's water to the quality level.
class UIWaterQuality : public Component
{
    REGISTERED(UIWaterQuality)

public:
    Ref<ReflectiveWater> water;
    // Pixels of the reflection's edge.
    std::int32_t textureSize_h = 1024;
    std::int32_t textureSize_m = 512;
    std::int32_t textureSize_l = 256;
    std::int32_t textureSize_sl = 256;

    void RefreshQuality() { SetQuality(QualityManager::currentLevel()); }
    void SetQuality(QualityManager::QualityLevel level);

protected:
    void Start() override;
    void OnDestroy() override;

private:
    void OnChange(QualityManager::QualityLevel, QualityManager::QualityLevel) { RefreshQuality(); }
};

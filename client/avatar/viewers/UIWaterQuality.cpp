/*
 * Keeps the edge length of a water's reflection texture in step with the quality level, by
 * listening to QualityManager from Start until OnDestroy.
 */
#include "client/avatar/viewers/UIWaterQuality.h"

#include "engine/objects/Register.h"

REGISTER(UIWaterQuality, Component)
{
    c.Field<&UIWaterQuality::water>("water");
    c.Field<&UIWaterQuality::textureSize_h>("textureSize_h");
    c.Field<&UIWaterQuality::textureSize_m>("textureSize_m");
    c.Field<&UIWaterQuality::textureSize_l>("textureSize_l");
    c.Field<&UIWaterQuality::textureSize_sl>("textureSize_sl");
}

void UIWaterQuality::Start()
{
    QualityManager::onChange.Add(this, &UIWaterQuality::OnChange);
}

void UIWaterQuality::OnDestroy()
{
    QualityManager::onChange.Remove(this, &UIWaterQuality::OnChange);
}

void UIWaterQuality::SetQuality(QualityManager::QualityLevel level)
{
    using Level = QualityManager::QualityLevel;
    // Levels are compared by order, so one above High also takes the high size, and one that
    // matches no case takes textureSize_sl. With the default sizes, Middle gives 512.
    if (water)
        water->textureSize = level >= Level::High     ? textureSize_h
                             : level == Level::Middle ? textureSize_m
                             : level == Level::Low    ? textureSize_l
                                                      : textureSize_sl;
}

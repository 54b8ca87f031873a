#pragma once

#include "client/gui/images/XImage.h"

namespace XGUI
{

/// Image with a fixed effect.
class XImageEffect : public XImage
{
    REGISTERED(XImageEffect)

public:
    enum class ImageEffectType : std::int32_t
    {
        LiuGuang = 1 ///< moving light
    };

    void InitMaterial();

protected:
    void Start() override;

private:
    ImageEffectType m_effectType{}; ///< 0 for no effect
    Ref<Material> m_EffectMaterial;
};

} // namespace XGUI

ENUMERATION(XGUI::XImageEffect::ImageEffectType)

#pragma once

#include "client/gui/images/XImage.h"

namespace XGUI
{

/// An image with a fixed effect.
class XImageEffect : public XImage
{
    REGISTERED(XImageEffect)

public:
    enum class ImageEffectType : std::int32_t
    {
        LiuGuang = 1 ///< a light that runs over it
    };

    void InitMaterial();

protected:
    void Start() override;

private:
    ImageEffectType m_effectType{}; ///< 0 for none
    Ref<Material> m_EffectMaterial;
};

} // namespace XGUI

ENUMERATION(XGUI::XImageEffect::ImageEffectType)

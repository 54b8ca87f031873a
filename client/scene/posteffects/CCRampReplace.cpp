/*
 * Loads a texture by its name and gives it to the colour correction effect on the same object.
 * Name and saturation may be set before Start, which applies the stored values once it has found
 * the effect. After that, the setters act on the effect directly.
 */
#include "client/scene/posteffects/CCRampReplace.h"

#include "engine/objects/Register.h"

using AssetManagement::HeldAsset;

REGISTER(CCRampReplace, Component)
{
    c.Property<&CCRampReplace::assetName, &CCRampReplace::setAssetName>("assetName");
    c.Property<&CCRampReplace::replaceSaturation, &CCRampReplace::setReplaceSaturation>("replaceSaturation");
}

void CCRampReplace::Start()
{
    m_effect = GetComponent<ColorCorrectionRamp>();
    if (!m_effect)
        return;
    m_effect->replacementSaturation = m_replaceSaturation;
    if (!m_assetName.empty())
        m_load.Run(LoadRamp(m_assetName));
}

void CCRampReplace::setReplaceSaturation(float saturation)
{
    m_replaceSaturation = saturation;
    if (m_effect)
        m_effect->replacementSaturation = saturation;
}

void CCRampReplace::setAssetName(const std::string& name)
{
    if (name == m_assetName)
        return;
    m_assetName = name;
    // Comes before the new request, so that a late result for the old name does not replace the
    // newer ramp.
    m_load.Drop();
    if (name.empty())
    {
        if (m_effect)
            m_effect->replacementRamp = nullptr;
        m_ramp = nullptr;
    }
    else if (m_effect)
        m_load.Run(LoadRamp(name));
}

Ref<Routine> CCRampReplace::LoadRamp(std::string name)
{
    HeldAsset<Texture> ramp;
    co_await ramp.Load(name);
    if (!ramp)
        co_return;
    // The effect gets the new texture before m_ramp lets go of the old one, so it does not point
    // to a released asset in between.
    if (m_effect)
        m_effect->replacementRamp = ramp.get();
    m_ramp = std::move(ramp);
}

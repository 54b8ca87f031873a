/*
 * Replaces the ramp and saturation of the colour correction beside it, loading the ramp by name.
 * Values set before Start are only stored, and Start applies them once it has found the effect.
 * The former ramp stays in use until a new one has arrived or the name is emptied.
 */
#include "client/scene/picture/CCRampReplace.h"

#include "client/assets/AssetCache.h"
#include "client/assets/AssetUtility.h"
#include "engine/objects/Register.h"

using namespace AssetManagement;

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
        StartRoutine(LoadRamp(m_assetName));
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
    // Ends a load still under way, so that an older name can't arrive late and replace the newer
    // one.
    StopAllRoutines();
    if (name.empty())
    {
        if (m_effect)
            m_effect->replacementRamp = nullptr;
        GiveBack();
    }
    else if (m_effect)
        StartRoutine(LoadRamp(name));
}

Ref<Routine> CCRampReplace::LoadRamp(std::string name)
{
    if (AssetCache::ContainsRawObject(name))
        co_return Take(AssetCache::GetRawObject<Texture>(name));
    const Ref<AssetInternalLoader> loader = AssetUtility::LoadAsset<Texture>(name);
    if (!loader)
        co_return;
    co_await loader;
    if (loader->Error().empty())
        Take(loader->GetRawObject<Texture>());
}

void CCRampReplace::Take(Texture* ramp)
{
    if (!ramp)
        return;
    // Has to come before m_ramp is overwritten, as that is the record of what must be given back.
    GiveBack();
    m_ramp = ramp;
    m_effect->replacementRamp = ramp;
}

void CCRampReplace::GiveBack()
{
    // Emptying m_ramp first makes a second call harmless.
    if (const Ref<Texture> ramp = std::exchange(m_ramp, nullptr); AssetCache::ContainsRawObject(ramp))
        AssetUtility::DestroyAsset(ramp);
}

void CCRampReplace::OnDestroy()
{
    GiveBack();
}

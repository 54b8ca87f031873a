#pragma once

#include "client/assets/HeldAsset.h"
#include "client/core/LatestRequest.h"
#include "engine/rendering/effects/ColorCorrectionRamp.h"

/// Replaces the ramp of the camera's colour correction, by its asset name.
class CCRampReplace : public Component
{
    REGISTERED(CCRampReplace)

public:
    const std::string& assetName() const { return m_assetName; }
    /// An empty name restores the effect's own ramp.
    void setAssetName(const std::string& name);
    float replaceSaturation() const { return m_replaceSaturation; }
    void setReplaceSaturation(float saturation);

protected:
    void Start() override;
    void OnDestroy() override { m_ramp = nullptr; }

private:
    Ref<Routine> LoadRamp(std::string name);

    Ref<ColorCorrectionRamp> m_effect;
    std::string m_assetName;
    float m_replaceSaturation = 1;
    AssetManagement::HeldAsset<Texture> m_ramp;
    LatestRequest m_load;
};

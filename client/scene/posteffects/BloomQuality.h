#pragma once

#include "client/core/QualityManager.h"
#include "client/scene/posteffects/BloomPlus.h"
#include "engine/rendering/effects/FastBloom.h"
#include "engine/rendering/effects/PostProcessLayer.h"

/// Switches the effects on a camera's finished picture by the quality level. The older bloom effects beside it are
/// always off.
class BloomQuality : public Component
{
    REGISTERED(BloomQuality)

public:
    enum class BloomType : std::int32_t
    {
        HM = 0,
        ZEK = 1,
        M = 2
    };

    bool checkPostState = false; ///< the post-processing follows the level, too

    // Stored for those who set them.
    bool isUI = false;
    float bloomThreshold = 0.7f;
    BloomType bloomType = BloomType::HM;

    bool bloomActive() const { return m_BloomActive; }
    void setBloomActive(bool active);
    std::int32_t bloomPlusState() const { return m_BloomPlusState; }
    void setBloomPlusState(std::int32_t state);
    FastBloom* bloom() const { return m_Bloom; }
    XImageEffects::BloomPlus* bloomPlus() const { return m_BloomPlus; }

    void UpdateQuality();

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void OnQualityChange(QualityManager::QualityLevel, QualityManager::QualityLevel) { UpdateQuality(); }

    Ref<FastBloom> m_Bloom;
    Ref<XImageEffects::BloomPlus> m_BloomPlus;
    bool m_BloomActive = true;
    std::int32_t m_BloomPlusState = -1;
    Ref<PostProcessLayer> ppl;
};

ENUMERATION(BloomQuality::BloomType)

#pragma once

#include "client/scene/quality/EffectAgent.h"
#include "engine/objects/SceneObject.h"
#include "engine/rendering/renderers/ParticleSystem.h"

namespace VIrad::Fight
{

/// Component of an effect: shows the parts that suit a quality level, by the endings of their names, and limits the
/// number of particles.
class ETQualityAgent : public Component, public EffectAgent
{
    REGISTERED(ETQualityAgent)

public:
    std::int32_t belongType = -1; ///< kind of its owner; -1 shows everything
    bool isCgStory = false;
    std::int32_t showPartices = 0;    ///< particles that the effect may have now
    std::int32_t defaultPartices = 0; ///< particles that it has without a limit

    void SetOwner(std::int32_t entityType) override { belongType = entityType; }
    void MarkAsStory() override { isCgStory = true; }
    void ShowByQuality(std::int32_t level, bool force) override;

    /// Fits an effect to a level, with all that it has for that.
    static void Show(SceneObject& effect, std::int32_t ownerType, std::int32_t level);

private:
    struct Particles
    {
        Ref<ParticleSystem> system;
        std::int32_t most; ///< particles that it had when it was made
    };

    bool IsShown(const Component& part) const;
    void FindParts();
    void ShowParts(std::int32_t level) const;
    void LimitParticles(std::int32_t level);

    std::vector<Particles> m_particles;
    std::vector<Ref<SceneObject>> allchilds;
    std::int32_t gameQuilty = -10; ///< the level that was shown last
    bool m_hasParts = false;
};

} // namespace VIrad::Fight

/*
 * Fits an effect to a quality level by switching named children on or off and by lowering the
 * particle limits of its systems. Show puts the agent on the effect and calls ShowByQuality, which
 * gathers children and particle systems on its first call and then applies the level to both
 * lists. The particle limits found at that first call are kept, so each later level is worked out
 * from them and not from limits that are already lowered. A repeated level is skipped unless the
 * call is forced.
 */
#include "client/fight/effects/ETQualityAgent.h"

#include "client/core/EngineExtension.h"
#include "client/core/ShownIn.h"
#include "client/scene/quality/XEffectVisible.h"
#include "engine/objects/Register.h"

using namespace VIrad::Fight;

REGISTER(ETQualityAgent, Component)
{
    using A = ETQualityAgent;
    c.Interface<EffectAgent>();
    c.Field<&A::belongType>("belongType");
    c.Field<&A::isCgStory>("isCgStory");
    c.Field<&A::showPartices>("showPartices", Marks::ReadWrite);
    c.Field<&A::defaultPartices>("defaultPartices", Marks::ReadWrite);
    c.Operation<&A::ShowByQuality>("ShowByQuality", {false});
}

void ETQualityAgent::Show(SceneObject& effect, std::int32_t ownerType, std::int32_t level)
{
    if (auto* visible = effect.GetComponentInChildren<XEffectVisible>(true))
    {
        visible->entityType = ownerType;
        visible->UpdateQaulity(level);
    }
    auto* agent = EngineExtension::TryAddComponent<ETQualityAgent>(effect);
    agent->belongType = ownerType;
    agent->ShowByQuality(level, false);
}

/// The effect itself, or its owner, may be hidden just now.
bool ETQualityAgent::IsShown(const Component& part) const
{
    return IsShownIn(*transform(), *part.transform());
}

void ETQualityAgent::FindParts()
{
    // A flag, not a test for empty lists, so that an effect without parts is not searched again at
    // each level.
    m_hasParts = true;
    sceneObject()->ForEachInChildren<Transform>(true,
                                                [&](Transform& part)
                                                {
                                                    if (IsShown(part))
                                                        allchilds.emplace_back(part.sceneObject());
                                                });
    sceneObject()->ForEachInChildren<ParticleSystem>(
        true,
        [&](ParticleSystem& system) {
            m_particles.push_back({&system, system.maxParticles});
        });
}

void ETQualityAgent::ShowByQuality(std::int32_t level, bool force)
{
    constexpr std::int32_t c_low = 2;
    if (!sceneObject())
        return;
    if (!m_hasParts)
        FindParts();
    // This comes before the comparison: the level is now at least 1, so the initial gameQuilty of
    // -10 never equals it and the first call goes through.
    if (level <= 0)
        level = c_low;
    if (level == gameQuilty && !force)
        return;
    ShowParts(level);
    LimitParticles(level);
    gameQuilty = level;
}

void ETQualityAgent::ShowParts(std::int32_t level) const
{
    struct Ending
    {
        const char* text;
        std::int32_t from;
    };
    constexpr Ending c_endings[] = {{"_high", 4}, {"_mid", 3}, {"_low", 2}, {"_slow", 1}};
    for (const Ref<SceneObject>& part : allchilds)
    {
        if (!part)
            continue;
        if (belongType == -1)
        {
            if (part != sceneObject()) // its owner may hide the whole
                part->SetActive(true);
            continue;
        }
        std::string name = part->name();
        std::ranges::transform(name, name.begin(), [](unsigned char c) { return std::tolower(c); });
        // The first text in table order that occurs anywhere in the lower-case name decides:
        // "Fire_Mid_low" follows "_mid" and shows from level 3. A name with none of them keeps its
        // state.
        for (const Ending& ending : c_endings)
            if (name.find(ending.text) != name.npos)
            {
                part->SetActive(level >= ending.from);
                break;
            }
    }
}

void ETQualityAgent::LimitParticles(std::int32_t level)
{
    struct Budget
    {
        std::int32_t most; ///< particles that the effect would have
        float low, middle, high;
    };
    constexpr Budget c_usual[] = {{100, 0.7f, 0.9f, 1},
                                  {200, 0.5f, 0.7f, 1},
                                  {300, 0.35f, 0.5f, 0.9f},
                                  {400, 0.2f, 0.35f, 0.7f},
                                  {INT32_MAX, 0.15f, 0.2f, 0.5f}};
    constexpr Budget c_story[] = {{500, 0.8f, 0.9f, 1}, {1000, 0.7f, 0.8f, 1}, {INT32_MAX, 0.3f, 0.6f, 1}};

    std::vector<const Particles*> counted;
    std::int64_t total = 0;
    // Outside a story, a hidden system neither adds to the total nor has its limit changed.
    for (const Particles& particles : m_particles)
        if (particles.system && (isCgStory || IsShown(*particles.system)))
        {
            counted.push_back(&particles);
            total += particles.most;
        }
    defaultPartices = static_cast<std::int32_t>(std::min<std::int64_t>(total, INT32_MAX));
    const Budget* budget = isCgStory ? c_story : c_usual;
    // A usual effect with 250 particles passes the rows for 100 and 200 and stops at 300, where
    // level 3 gives a share of 0.5. The total is capped at INT32_MAX, so the last row ends the
    // search.
    while (defaultPartices > budget->most)
        ++budget;
    const float share = level > 3 ? budget->high : level == 3 ? budget->middle : budget->low;

    showPartices = 0;
    for (const Particles* particles : counted)
    {
        // Single precision, so that 0.2 of 100 is 20.
        const float limit =
            belongType == -1 ? float(particles->most) : std::ceil(share * float(particles->most));
        // Rounding up leaves at least one particle to a system that had some: 0.15 of 3 gives 1.
        particles->system->maxParticles = static_cast<std::int32_t>(limit);
        showPartices += particles->system->maxParticles;
    }
}

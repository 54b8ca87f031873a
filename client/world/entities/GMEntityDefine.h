#pragma once

#include "client/core/DictionaryExt.h"
#include "engine/objects/State.h"

namespace RirUdero
{

/// Settings of the world's entities. The scripts fill the tables.
class GMEntityDefine
{
public:
    REGISTERED_VALUE(GMEntityDefine)

    // Layers, found by name
    static State<std::int32_t> entityLayer, floorLayer, wallLayer, waterSurface, FightParticleLayer,
        ParticleHighLayer, ParticleMidLayer, ParticleLowLayer, ParticleSHideLayer;
    static State<std::int32_t> WalkableLowArea; ///< index of the navigation area
    static State<std::int32_t> WalkableArea;    ///< mask with the area's bit

    static inline State<std::int32_t> ngridCellSize{20};
    static inline State<std::int32_t> ngridMaxSize{2000};
    static inline State<std::string> wallJumpTag{"Untagged"};
    static inline State<std::string> skipJumpTag{"SkipGate"};
    /// Assets by clip name.
    static inline State<DictionaryExt<std::string, std::string>> m_EntityAnimationClipCfg;

    static const std::vector<float>& entityCullingDistances() { return s_EntityCullingDistances; }
    static void setEntityCullingDistances(std::vector<float> distances);

    // Limits of the entities and head displays that are shown at once, by entity type; -1 for no limit
    static void ResetEntityTypeVisible() { m_EntityTypeVisibleNum.Clear(); }
    static std::int32_t GetEntityTypeVisibleNum(std::int32_t etype)
    {
        return Get(m_EntityTypeVisibleNum, etype);
    }
    static void SetEntityTypeVisibleNum(std::int32_t etype, std::int32_t count)
    {
        m_EntityTypeVisibleNum.Set(etype, count);
    }
    static void ResetEntityHUDTypeVisible();
    static std::int32_t GetEntityHUDTypeVisibleNum(std::int32_t hudType)
    {
        return Get(m_EntityHUDTypeVisibleNum, hudType);
    }
    static void SetEntityHUDTypeVisibleNum(std::int32_t etype, std::int32_t count);

    static void ResetEntityAnimationClipCfg() { m_EntityAnimationClipCfg.Clear(); }
    /// Returns nothing for an unknown clip.
    static std::optional<std::string> GetEntityAnimationClipCfg(const std::string& clipName);
    static void SetEntityAnimationClipCfg(const std::string& clipName, const std::string& assetName)
    {
        m_EntityAnimationClipCfg.Set(clipName, assetName);
    }

    /// Entity types without a placeholder while they load.
    static bool IsShieldingBronEntity(std::int32_t entityType);
    static void SetShieldingBronEntityType(std::int32_t entityType);

private:
    using Numbers = DictionaryExt<std::int32_t, std::int32_t>;
    static std::int32_t Get(const Numbers& numbers, std::int32_t type)
    {
        const std::int32_t* found = numbers.TryGet(type);
        return found ? *found : -1;
    }

    static inline State<std::vector<float>> s_EntityCullingDistances{std::vector<float>{10, 20, 30, 40, 70}};
    static inline State<Numbers> m_EntityTypeVisibleNum;
    static inline State<Numbers> m_EntityHUDTypeVisibleNum;
    static inline State<std::vector<std::int32_t>> shieldingBronEntityTypes;
};

} // namespace RirUdero

/*
 * Registers the world entity settings for scripts, looks up their layers and navigation areas by
 * name, and holds the accessors that do more than touch one value. Two settings reach into
 * GMEntityManager: new culling distances go straight to its culling group once there is one, and a
 * change of the head display limits raises its hudCapsChanged flag. The setters of the other
 * tables send no such signal.
 */
#include "client/world/entities/GMEntityDefine.h"

#include "client/world/entities/GMEntityManager.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"
#include "engine/physics/NavMeshAreas.h"

using namespace RirUdero;

REGISTER(GMEntityDefine)
{
    using D = GMEntityDefine;
    c.Static<&D::entityLayer>("entityLayer");
    c.Static<&D::floorLayer>("floorLayer");
    c.Static<&D::wallLayer>("wallLayer");
    c.Static<&D::waterSurface>("waterSurface");
    c.Static<&D::WalkableLowArea>("WalkableLowArea");
    c.Static<&D::WalkableArea>("WalkableArea");
    c.Static<&D::FightParticleLayer>("FightParticleLayer");
    c.Static<&D::ParticleHighLayer>("ParticleHighLayer");
    c.Static<&D::ParticleMidLayer>("ParticleMidLayer");
    c.Static<&D::ParticleLowLayer>("ParticleLowLayer");
    c.Static<&D::ParticleSHideLayer>("ParticleSHideLayer");
    c.Static<&D::ngridCellSize>("ngridCellSize");
    c.Static<&D::ngridMaxSize>("ngridMaxSize");
    c.Static<&D::wallJumpTag>("wallJumpTag");
    c.Static<&D::skipJumpTag>("skipJumpTag");
    c.Static<&D::m_EntityAnimationClipCfg>("m_EntityAnimationClipCfg");
    c.Property<&D::entityCullingDistances, &D::setEntityCullingDistances>("entityCullingDistances");
    c.Operation<&D::ResetEntityTypeVisible>("ResetEntityTypeVisible");
    c.Operation<&D::GetEntityTypeVisibleNum>("GetEntityTypeVisibleNum");
    c.Operation<&D::SetEntityTypeVisibleNum>("SetEntityTypeVisibleNum");
    c.Operation<&D::ResetEntityHUDTypeVisible>("ResetEntityHUDTypeVisible");
    c.Operation<&D::GetEntityHUDTypeVisibleNum>("GetEntityHUDTypeVisibleNum");
    c.Operation<&D::SetEntityHUDTypeVisibleNum>("SetEntityHUDTypeVisibleNum");
    c.Operation<&D::ResetEntityAnimationClipCfg>("ResetEntityAnimationClipCfg");
    c.Operation<&D::GetEntityAnimationClipCfg>("GetEntityAnimationClipCfg");
    c.Operation<&D::SetEntityAnimationClipCfg>("SetEntityAnimationClipCfg");
    c.Operation<&D::IsShieldingBronEntity>("IsShieldingBronEntity");
    c.Operation<&D::SetShieldingBronEntityType>("SetShieldingBronEntityType");
}

State<std::int32_t> GMEntityDefine::entityLayer = Layers::Find("GMEntityLayer");
State<std::int32_t> GMEntityDefine::floorLayer = Layers::Find("Floor");
State<std::int32_t> GMEntityDefine::wallLayer = Layers::Find("Wall");
State<std::int32_t> GMEntityDefine::waterSurface = Layers::Find("WaterSurface");
State<std::int32_t> GMEntityDefine::FightParticleLayer = Layers::Find("FightEffect");
State<std::int32_t> GMEntityDefine::ParticleHighLayer = Layers::Find("Particle_High");
State<std::int32_t> GMEntityDefine::ParticleMidLayer = Layers::Find("Particle_Mid");
State<std::int32_t> GMEntityDefine::ParticleLowLayer = Layers::Find("Particle_Low");
State<std::int32_t> GMEntityDefine::ParticleSHideLayer = Layers::Find("Particle_SHide");
State<std::int32_t> GMEntityDefine::WalkableLowArea = NavMeshAreas::Find("WalkableLow");
// Unlike WalkableLowArea, which keeps the plain index, this is a bit mask: index 3 would give 1 <<
// 3 = 8. A negative index is raised to 0 first, because a shift by a negative count is undefined;
// the mask is then 1, the bit of area 0.
State<std::int32_t> GMEntityDefine::WalkableArea = 1 << std::max(NavMeshAreas::Find("Walkable"), 0);

void GMEntityDefine::setEntityCullingDistances(std::vector<float> distances)
{
    s_EntityCullingDistances = std::move(distances);
    // Until GMEntityManager::Initialize has made the group this is null. Nothing is lost then, as
    // Initialize reads the stored distances itself. The group gets the stored list because the
    // parameter has been moved from.
    if (XCullingGroup* group = GMEntityManager::entityCullingGroup)
        group->setDistances(s_EntityCullingDistances);
}

void GMEntityDefine::ResetEntityHUDTypeVisible()
{
    // With the table empty, the getter answers -1, no limit, for every type.
    m_EntityHUDTypeVisibleNum.Clear();
    GMEntityManager::hudCapsChanged = true;
}

void GMEntityDefine::SetEntityHUDTypeVisibleNum(std::int32_t etype, std::int32_t count)
{
    m_EntityHUDTypeVisibleNum.Set(etype, count);
    GMEntityManager::hudCapsChanged = true;
}

std::optional<std::string> GMEntityDefine::GetEntityAnimationClipCfg(const std::string& clipName)
{
    // The asset name is copied out of the table, so the result stays valid when the entry is
    // changed or cleared later.
    const std::string* asset = m_EntityAnimationClipCfg.TryGet(clipName);
    return asset ? std::optional(*asset) : std::nullopt;
}

bool GMEntityDefine::IsShieldingBronEntity(std::int32_t entityType)
{
    return std::ranges::find(shieldingBronEntityTypes, entityType) != shieldingBronEntityTypes.end();
}

void GMEntityDefine::SetShieldingBronEntityType(std::int32_t entityType)
{
    // Keeps the list free of duplicates: setting type 7 twice leaves one entry.
    if (!IsShieldingBronEntity(entityType))
        shieldingBronEntityTypes.push_back(entityType);
}

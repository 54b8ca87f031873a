#include "client/world/presence/GMEntityZoneComponet.h"

#include "client/core/XLogger.h"
#include "client/world/queries/RirUderoUtility.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/rendering/device/DebugDraw.h"

using namespace RirUdero;

REGISTER_ENUM(ZoneAreaType)
{
    c.Value("Area", ZoneAreaType::Area);
    c.Value("SceneArea", ZoneAreaType::SceneArea);
    c.Value("FogArea", ZoneAreaType::FogArea);
    c.Value("AngleChangeArea", ZoneAreaType::AngleChangeArea);
    c.Value("AngleChangeAreaNow", ZoneAreaType::AngleChangeAreaNow);
    c.Value("TailFollowArea", ZoneAreaType::TailFollowArea);
    c.Value("SysnLineArea", ZoneAreaType::SysnLineArea);
    c.Value("CircleArea", ZoneAreaType::CircleArea);
    c.Value("PolygonArea", ZoneAreaType::PolygonArea);
    c.Value("TakePhotoArea", ZoneAreaType::TakePhotoArea);
    c.Value("CaiWaterArea", ZoneAreaType::CaiWaterArea);
    c.Value("ChuanGongArea", ZoneAreaType::ChuanGongArea);
}

REGISTER(ZoneArea, Counted)
{
    using A = ZoneArea;
    c.Field<&A::areaName>("areaName");
    c.Field<&A::areaType>("areaType");
    c.Field<&A::x1>("x1");
    c.Field<&A::x2>("x2");
    c.Field<&A::x3>("x3");
    c.Field<&A::x4>("x4");
    c.Field<&A::z1>("z1");
    c.Field<&A::z2>("z2");
    c.Field<&A::z3>("z3");
    c.Field<&A::z4>("z4");
    c.Field<&A::miny>("miny");
    c.Field<&A::maxy>("maxy");
    c.Field<&A::guid>("guid");
    c.Callback<&A::onChange>("onChange");
    c.Field<&A::polygonLength>("polygonLength");
    c.Field<&A::vertX>("vertX");
    c.Field<&A::vertZ>("vertZ");
}

REGISTER(GMEntityZoneComponet, Component)
{
    using Z = GMEntityZoneComponet;
    c.Static<&Z::tickFrameCount>("tickFrameCount");
    c.Operation<&Z::AddArea>("AddArea", {nullptr});
    c.Operation<&Z::AddPolyArea>("AddPolyArea", {nullptr});
    c.Operation<&Z::RemoveArea>("RemoveArea", {""});
    c.Operation<&Z::AddEntity>("AddEntity");
    c.Operation<&Z::RemoveEntity>("RemoveEntity");
    c.Operation<&Z::AddArenaEntity>("AddArenaEntity");
    c.Operation<&Z::RemoveArenaEntity>("RemoveArenaEntity");
    c.Operation<&Z::IsTypeContains>("IsTypeContains");
    c.Operation<&Z::IsNameContains>("IsNameContains");
    c.Operation<&Z::Clear>("Clear");
}

EXTEND(GMEntity)
{
    using E = GMEntity;
    c.Static<&E::onZoneAreaEvent>("onZoneAreaEvent");
    c.Operation<&E::Zone_SetAreaActived>("Zone_SetAreaActived");
    c.Operation<&E::Zone_SetAreaActived2>("Zone_SetAreaActived2");
    c.Operation<&E::Zone_IsContainsType>("Zone_IsContainsType");
    c.Operation<&E::Zone_IsContainsName>("Zone_IsContainsName");
    c.Operation<&E::Zone_OnZoneArea>("Zone_OnZoneArea");
    c.Operation<&E::Zone_Release>("Zone_Release");
}

bool ZoneArea::Contains(Vector3 point) const
{
    const double x = point.x, z = point.z;
    if (areaType == std::int32_t(ZoneAreaType::PolygonArea))
        return true;
    if (areaType == std::int32_t(ZoneAreaType::CircleArea))
        return std::hypot(x - x1, z - z1) < (maxy - miny) / 2;
    // Sign of the side of an edge on which the point lies
    const auto side = [&](float fromX, float fromZ, float toX, float toZ)
    { return (toZ - fromZ) * (x - fromX) - (toX - fromX) * (z - fromZ); };
    return side(x1, z1, x2, z2) >= 0 && side(x4, z4, x3, z3) >= 0 && side(x3, z3, x1, z1) >= 0 &&
           side(x2, z2, x4, z4) >= 0 && miny <= point.y && point.y <= maxy;
}

void ZoneArea::Draw(Color color) const
{
    const float middle = (miny + maxy) / 2;
    if (areaType == std::int32_t(ZoneAreaType::CircleArea))
        return DebugDraw::Ring({x1, middle, z1}, (maxy - miny) / 2, color);
    const Vector3 corners[] = {{x1, middle, z1}, {x2, middle, z2}, {x4, middle, z4}, {x3, middle, z3}};
    for (int i = 0; i < 4; ++i)
        DebugDraw::Line(corners[i], corners[(i + 1) % 4], color);
}

void GMEntityZoneComponet::Draw()
{
    for (const Ref<ZoneArea>& area : m_Watched.areas)
        area->Draw({1, 0, 0, 1});
    for (const std::int32_t id : m_Watched.entities.mList)
        for (const Ref<ZoneArea>& area : m_Watched.entities[id].enters)
            area->Draw({0, 1, 0, 1});
}

std::int32_t GMEntityZoneComponet::Register(Ref<ZoneArea> area)
{
    area->guid = ++s_GUID.stored();
    if (area->areaType == std::int32_t(ZoneAreaType::Area) ||
        area->areaType == std::int32_t(ZoneAreaType::CircleArea))
        m_Arena.areas.push_back(area);
    m_Watched.areas.push_back(area);
    return area->guid;
}

std::int32_t GMEntityZoneComponet::AddArea(const std::string& name, std::int32_t type, float px, float py,
                                           float pz, float sizeX, float sizeY, float sizeZ, float angle,
                                           Action<bool, std::int32_t, std::string> onChange)
{
    const Ref<ZoneArea> area = New<ZoneArea>();
    area->areaName = name;
    area->areaType = type;
    area->miny = py - sizeY / 2;
    area->maxy = py + sizeY / 2;
    area->onChange = std::move(onChange);
    area->x1 = px;
    area->z1 = pz;
    if (type != std::int32_t(ZoneAreaType::CircleArea))
    {
        const double turn = glm::radians(360.0 - angle), cosine = std::cos(turn), sine = std::sin(turn);
        const auto corner = [&](float& x, float& z, float dx, float dz)
        {
            x = static_cast<float>(cosine * dx + sine * dz + px);
            z = static_cast<float>(cosine * dz - sine * dx + pz);
        };
        corner(area->x1, area->z1, -sizeX / 2, sizeZ / 2);
        corner(area->x2, area->z2, sizeX / 2, sizeZ / 2);
        corner(area->x3, area->z3, -sizeX / 2, -sizeZ / 2);
        corner(area->x4, area->z4, sizeX / 2, -sizeZ / 2);
    }
    return Register(area);
}

std::int32_t GMEntityZoneComponet::AddPolyArea(const std::string& name, std::int32_t, const LuaTable&,
                                               Action<bool, std::int32_t, std::string> onChange)
{
    const Ref<ZoneArea> area = New<ZoneArea>();
    area->areaName = name;
    area->areaType = std::int32_t(ZoneAreaType::PolygonArea);
    area->onChange = std::move(onChange);
    return Register(area);
}

void GMEntityZoneComponet::RemoveArea(std::int32_t id, const std::string& name)
{
    const auto removeFrom = [&](std::vector<Ref<ZoneArea>>& areas)
    {
        const auto found =
            std::ranges::find_if(areas, [&](const Ref<ZoneArea>& area)
                                 { return name.empty() ? area->guid == id : area->areaName == name; });
        if (found == areas.end())
            return;
        (*found)->onChange = nullptr;
        areas.erase(found);
    };
    for (Watch* watch : {&m_Watched.stored(), &m_Arena.stored()})
    {
        removeFrom(watch->areas);
        for (const std::int32_t entity : watch->entities.mList)
            removeFrom(watch->entities[entity].enters);
    }
}

template <class Fits>
bool GMEntityZoneComponet::HasEntered(std::int32_t id, Fits&& fits)
{
    const EntityZone* zone = m_Watched.entities.TryGet(id);
    return zone && std::ranges::any_of(zone->enters, fits);
}

bool GMEntityZoneComponet::IsTypeContains(std::int32_t entityId, std::int32_t type)
{
    return HasEntered(entityId, [&](const Ref<ZoneArea>& area) { return area->areaType == type; });
}

bool GMEntityZoneComponet::IsNameContains(std::int32_t entityId, const std::string& name)
{
    return HasEntered(entityId, [&](const Ref<ZoneArea>& area) { return area->areaName == name; });
}

void GMEntityZoneComponet::Clear()
{
    for (Watch* watch : {&m_Watched.stored(), &m_Arena.stored()})
        for (const std::int32_t id : std::vector(watch->entities.mList))
            if (EntityZone* zone = watch->entities.TryGet(id))
                for (const Ref<ZoneArea>& area : std::exchange(zone->enters, {}))
                    Tell(*area, false, id);
    for (Watch* watch : {&m_Watched.stored(), &m_Arena.stored()})
        for (const Ref<ZoneArea>& area : std::exchange(watch->areas, {}))
            area->onChange = nullptr;
}

void GMEntityZoneComponet::Update()
{
    if (DebugDraw::isShown)
        Draw();
    if (Clock::frameCount() % std::max(tickFrameCount.stored(), 1) != 0)
        return;
    Look(m_Watched, true);
    Look(m_Arena, false);
}

void GMEntityZoneComponet::Look(Watch& watch, bool withGround)
{
    if (watch.entities.empty())
        return;
    // Copied, since listeners may change the watched entities and the areas.
    static std::vector<std::int32_t> s_ids;
    s_ids.assign(watch.entities.mList.begin(), watch.entities.mList.end());
    for (std::size_t i = 0; i < s_ids.size(); ++i)
    {
        const std::int32_t id = s_ids[i];
        const Ref<GMEntity> entity = GMEntityManager::GetEntity(id);
        if (!entity)
        {
            XLogger::WARNING_Format("GMEntityZoneComponet.Update id invalid {0}", id);
            continue;
        }
        if (withGround)
            LookAtGround(watch, id, *entity);
        LookAtAreas(watch, id, entity->worldPosition());
    }
}

void GMEntityZoneComponet::LookAtAreas(Watch& watch, std::int32_t id, Vector3 at)
{
    EntityZone* zone = watch.entities.TryGet(id);
    if (!zone)
        return;
    std::vector<Ref<ZoneArea>> changed;
    for (const Ref<ZoneArea>& area : zone->enters)
        if (!area->Contains(at))
            changed.push_back(area);
    for (const Ref<ZoneArea>& area : changed)
        if ((zone = watch.entities.TryGet(id)) && std::erase(zone->enters, area) > 0)
            Tell(*area, false, id);
    if (!(zone = watch.entities.TryGet(id)))
        return;
    changed.clear();
    for (const Ref<ZoneArea>& area : watch.areas)
        if (area->Contains(at) && std::ranges::find(zone->enters, area) == zone->enters.end())
            changed.push_back(area);
    for (const Ref<ZoneArea>& area : changed)
        if ((zone = watch.entities.TryGet(id)) &&
            std::ranges::find(watch.areas, area) != watch.areas.end()) // a listener may have removed the area
        {
            zone->enters.push_back(area);
            Tell(*area, true, id);
        }
}

void GMEntityZoneComponet::LookAtGround(Watch& watch, std::int32_t id, GMEntity& entity)
{
    const Vector3 at = entity.worldPosition();
    const std::int32_t mask = RirUderoUtility::GetNavMeshLayerMask(at.x, at.y, at.z, -1);
    EntityZone* zone = watch.entities.TryGet(id);
    if (!zone || mask == -1 || mask == zone->navmeshMask)
        return;
    const auto bits = static_cast<std::uint32_t>(mask);
    const std::int32_t before = zone->navmeshIndex;
    zone->navmeshMask = mask;
    zone->navmeshIndex = std::has_single_bit(bits) ? std::countr_zero(bits) : -1;
    const std::int32_t now = zone->navmeshIndex;
    entity.Zone_OnZoneArea(false, "none", before);
    entity.Zone_OnZoneArea(true, "none", now);
}

void GMEntityZoneComponet::Tell(ZoneArea& area, bool enter, std::int32_t id)
{
    const Ref<ZoneArea> guard(&area);
    area.onChange.Raise(enter, id, area.areaName);
    if (GMEntity* entity = GMEntityManager::GetEntity(id))
        entity->Zone_OnZoneArea(enter, area.areaName, area.areaType);
}

// Members of GMEntity

void GMEntity::Zone_SetAreaActived(bool active)
{
    active ? GMEntityZoneComponet::AddEntity(m_entityId) : GMEntityZoneComponet::RemoveEntity(m_entityId);
}

void GMEntity::Zone_SetAreaActived2(bool active)
{
    active ? GMEntityZoneComponet::AddArenaEntity(m_entityId)
           : GMEntityZoneComponet::RemoveArenaEntity(m_entityId);
}

bool GMEntity::Zone_IsContainsType(std::int32_t type) const
{
    return GMEntityZoneComponet::IsTypeContains(m_entityId, type);
}

bool GMEntity::Zone_IsContainsName(const std::string& name) const
{
    return GMEntityZoneComponet::IsNameContains(m_entityId, name);
}

void GMEntity::Zone_OnZoneArea(bool enter, const std::string& name, std::int32_t type)
{
    onZoneAreaEvent.Raise(m_entityId, enter, name, type);
}

void GMEntity::Zone_Release()
{
    GMEntityZoneComponet::RemoveEntity(m_entityId);
    GMEntityZoneComponet::RemoveArenaEntity(m_entityId);
}

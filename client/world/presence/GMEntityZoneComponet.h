#pragma once

#include "client/world/entities/GMEntityManager.h"
#include "engine/lua/LuaState.h"

namespace RirUdero
{

enum class ZoneAreaType : std::int32_t
{
    Area = 1, ///< used by the arena, too
    SceneArea = 2,
    FogArea = 3,
    AngleChangeArea = 4,
    AngleChangeAreaNow = 5,
    TailFollowArea = 6,
    SysnLineArea = 7,
    CircleArea = 10, ///< used by the arena, too
    PolygonArea = 12,
    TakePhotoArea = 13,
    CaiWaterArea = 14,
    ChuanGongArea = 15
};

/// Area of the world: a rotated rectangle with a height, a circle, or an area that contains all points.
class ZoneArea : public Counted
{
    REGISTERED(ZoneArea)

public:
    std::string areaName;
    std::int32_t areaType = 0;
    float x1 = 0, x2 = 0, x3 = 0, x4 = 0; ///< corners; the first one is a circle's centre
    float z1 = 0, z2 = 0, z3 = 0, z4 = 0;
    float miny = 0, maxy = 0; ///< for a circle: the radius is half the difference
    std::int32_t guid = 0;
    Action<bool /*isInside*/, std::int32_t /*id*/, std::string /*name*/> onChange; ///< with the area's name
    // Set by the scripts
    std::int32_t polygonLength = 0;
    std::vector<float> vertX, vertZ;

    bool Contains(Vector3 point) const;
    /// Draws the outline among the debug shapes.
    void Draw(Color color) const;
};

/// Notifies the scripts every fifth frame which entities have entered and left areas, and on what kind of ground they
/// walk. Entities are watched for all areas, for those of the arena, or for both.
class GMEntityZoneComponet : public Component
{
    REGISTERED(GMEntityZoneComponet)

public:
    static inline State<std::int32_t> tickFrameCount{5};

    /// Returns the area's id.
    static std::int32_t AddArea(const std::string& name, std::int32_t type, float px, float py, float pz,
                                float sizeX, float sizeY, float sizeZ, float angle,
                                Action<bool, std::int32_t, std::string> onChange);
    static std::int32_t AddPolyArea(const std::string& name, std::int32_t PolygonLength, const LuaTable& tab,
                                    Action<bool, std::int32_t, std::string> onChange);
    /// Finds the area by name, or by id when the name is empty.
    static void RemoveArea(std::int32_t id, const std::string& name);
    static void Clear();

    static void AddEntity(std::int32_t id) { m_Watched.Add(id); }
    static void RemoveEntity(std::int32_t id) { m_Watched.entities.Remove(id); }
    static void AddArenaEntity(std::int32_t id) { m_Arena.Add(id); }
    static void RemoveArenaEntity(std::int32_t id) { m_Arena.entities.Remove(id); }
    static bool IsTypeContains(std::int32_t entityId, std::int32_t type);
    static bool IsNameContains(std::int32_t entityId, const std::string& name);

protected:
    void Update() override;
    void OnDestroy() override { Clear(); }

private:
    struct EntityZone
    {
        std::vector<Ref<ZoneArea>> enters; ///< in the order entered
        std::int32_t navmeshMask = 1;
        std::int32_t navmeshIndex = 0;
    };
    struct Watch
    {
        std::vector<Ref<ZoneArea>> areas;
        DictionaryExt<std::int32_t, EntityZone> entities;

        void Add(std::int32_t id)
        {
            if (!entities.ContainsKey(id))
                entities.Add(id, {});
        }
    };

    static void Draw();
    static std::int32_t Register(Ref<ZoneArea> area);
    static void Look(Watch& watch, bool withGround);
    static void LookAtAreas(Watch& watch, std::int32_t id, Vector3 at);
    static void LookAtGround(Watch& watch, std::int32_t id, GMEntity& entity);
    static void Tell(ZoneArea& area, bool enter, std::int32_t id);
    template <class Fits>
    static bool HasEntered(std::int32_t id, Fits&& fits);

    static inline State<std::int32_t> s_GUID{0};
    static inline State<Watch> m_Watched, m_Arena;
};

} // namespace RirUdero

ENUMERATION(RirUdero::ZoneAreaType)

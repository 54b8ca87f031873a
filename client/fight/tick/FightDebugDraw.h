#pragma once

#include "engine/objects/SceneObject.h"
#include "engine/objects/State.h"
#include "engine/rendering/renderers/LineRenderer.h"

/// The kinds of areas that attacks cover. The first three can be drawn.
enum class FtDrawType : std::int32_t
{
    DrawSector = 0,
    DrawCircle = 1,
    DrawRectangle = 2,
    DrawRectangle2D = 3,
    DrawSectorSolid = 4,
    DrawCircleSolid = 5,
    DrawRectangleSolid = 6,
    DrawRectangleSolid2D = 7
};
ENUMERATION(FtDrawType)

/// Area with the object that shows it.
struct DrawLineData
{
    Ref<SceneObject> linObj;
    FtDrawType drawType = FtDrawType::DrawSector;
    Vector3 forward{0};
    Vector3 right{0};
    Vector3 center{0};
    float angle = 30;
    float radius = 10;
    float length = 10;
    float width = 10;
    double startTime = 0;
};

/// Draws the areas of attacks on the ground for some seconds, so that fights can be tuned.
class FightDebugDraw : public Component
{
    REGISTERED(FightDebugDraw)

public:
    /// Component of the fight program's object; null without a fight.
    static FightDebugDraw* Instance();

    /// `targetParam` has a list in brackets for each area: its kind (1 a rectangle, 2 a sector, 3 a circle), whose it is
    /// (1 the attacker's, 2 the defender's) and three measures.
    void DrawArea(std::int32_t targetType, const std::string& targetParam, Vector3 fightPoint,
                  Transform* attacker, Transform* defender);
    void Clean();

protected:
    void Update() override;

private:
    void Add(const std::vector<std::string>& area, Transform& owner, Vector3 from, Vector3 far);

    std::vector<DrawLineData> lineDatas;
};

/// Puts areas into line renderers.
struct DrawTool
{
    static void DrawSector(const DrawLineData& data);
    static void DrawCircle(const DrawLineData& data);
    static void DrawRectangle(const DrawLineData& data);
    static LineRenderer* GetLineRenderer(SceneObject& object);
};

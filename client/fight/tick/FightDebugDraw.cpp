/*
 * Shows the areas of attacks as line outlines that stay for five seconds or until the next call of
 * `DrawArea`. That call clears the old shapes and chooses, for each area in the text, whose it is
 * and where it starts. `Add` then turns the area into measures, a position and directions that no
 * longer change, and `Update` drops what has expired and draws the rest. Each record has a scene
 * object of its own, so whoever removes the record has to destroy the object too.
 */
#include "client/fight/tick/FightDebugDraw.h"

#include "client/core/EngineExtension.h"
#include "client/core/StringUtils.h"
#include "client/fight/tick/FightMathf2.h"
#include "client/fight/tick/MapFtingPro.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"

using namespace VIrad::Fight;
using VIrad::Mapfting::MapFtingPro;

REGISTER_ENUM(FtDrawType)
{
    c.Value("DrawSector", FtDrawType::DrawSector);
    c.Value("DrawCircle", FtDrawType::DrawCircle);
    c.Value("DrawRectangle", FtDrawType::DrawRectangle);
    c.Value("DrawRectangle2D", FtDrawType::DrawRectangle2D);
    c.Value("DrawSectorSolid", FtDrawType::DrawSectorSolid);
    c.Value("DrawCircleSolid", FtDrawType::DrawCircleSolid);
    c.Value("DrawRectangleSolid", FtDrawType::DrawRectangleSolid);
    c.Value("DrawRectangleSolid2D", FtDrawType::DrawRectangleSolid2D);
}

REGISTER(FightDebugDraw, Component)
{
    c.Property<&FightDebugDraw::Instance>("Instance");
    c.Operation<&FightDebugDraw::DrawArea>("DrawArea");
    c.Operation<&FightDebugDraw::Clean>("Clean");
}

FightDebugDraw* FightDebugDraw::Instance()
{
    const FightProgram* program = MapFtingPro::instance()->fightProgram;
    return program ? EngineExtension::TryAddComponent<FightDebugDraw>(*program->sceneObject()) : nullptr;
}

void FightDebugDraw::Clean()
{
    for (const DrawLineData& data : std::exchange(lineDatas, {}))
        if (data.linObj)
            ::Destroy(data.linObj);
}

void FightDebugDraw::DrawArea(std::int32_t targetType, const std::string& targetParam, Vector3 fightPoint,
                              Transform* attacker, Transform* defender)
{
    // A bit of the target type: 12 (8 + 4) has it, 4 does not, and then the old shapes are cleared
    // but none are added.
    constexpr std::int32_t c_isArea = 8;
    Clean();
    if (!(targetType & c_isArea) || !attacker)
        return;
    // The attacker's areas start at the attacker, the defender's at the fight point. Areas with
    // another owner, or the defender's when there is none, are skipped.
    for (const std::vector<std::string>& area : VIrad::Utils::StringUtils::AnalysisToArray(targetParam))
        if (area.size() > 1 && area[1] == "1")
            Add(area, *attacker, attacker->position(), fightPoint);
        else if (area.size() > 1 && area[1] == "2" && defender)
            Add(area, *defender, fightPoint, attacker->position());
}

// `owner` gives the height and the facing, `from` the centre before it is moved aside, and `far`
// only the direction from which the offset's angle is counted.
void FightDebugDraw::Add(const std::vector<std::string>& area, Transform& owner, Vector3 from, Vector3 far)
{
    // A measure that is left out counts as 0, and fractions are cut off: "2.5" gives 2.
    const auto measure = [&](std::size_t i)
    { return i < area.size() ? static_cast<float>(std::atoi(area[i].c_str())) : 0.0f; };
    const int shape = std::atoi(area[0].c_str());
    DrawLineData data;
    const char* name = "canvs";
    if (shape == 1)
    {
        name = "矩形范围";
        data.drawType = FtDrawType::DrawRectangle;
        data.length = measure(2);
        data.width = measure(3);
    }
    else if (shape == 2)
    {
        name = "扇形范围";
        data.radius = measure(2);
        data.angle = measure(3);
    }
    else if (shape == 3)
    {
        name = "圆形范围";
        data.drawType = FtDrawType::DrawCircle;
        data.radius = measure(2);
    }
    if (shape == 2 || shape == 3)
    {
        // Moved aside by a circle's third measure, in the direction that the fourth turns to.
        double length, angle;
        FightMathf2::XYToPolarCoordinate(CPoint(far.x - from.x, far.z - from.z), length, angle);
        CPoint offset;
        // If `far` lies along x from `from`, the angle is 0; a circle with 2 in `area[3]` and 90
        // in `area[4]` then moves by 2 along z. A sector has the length 0 here and stays in place.
        FightMathf2::PolarCoordinateToXY(shape == 3 ? measure(3) : 0, angle + measure(4), offset);
        from += Vector3(offset.x, 0, offset.y);
    }
    if (shape >= 1 && shape <= 3)
        data.center = {from.x, owner.position().y, from.z};
    // Copied now, so the shape keeps showing where the attack went when its owner walks on or
    // turns.
    data.forward = owner.forward();
    data.right = owner.right();
    // Game time, not fight time, so shapes expire even while the fight is locked.
    data.startTime = Clock::gameTime();
    data.linObj = SceneObject::Make(name, transform());
    lineDatas.push_back(std::move(data));
}

void FightDebugDraw::Update()
{
    constexpr double c_seconds = 5;
    // Has to come before the drawing, which uses `linObj` unchecked: records whose object was
    // destroyed elsewhere leave here as well.
    std::erase_if(lineDatas,
                  [](const DrawLineData& data)
                  {
                      const bool isOver = !data.linObj || Clock::gameTime() - data.startTime > c_seconds;
                      if (isOver && data.linObj)
                          ::Destroy(data.linObj);
                      return isOver;
                  });
    for (const DrawLineData& data : lineDatas)
        if (data.drawType == FtDrawType::DrawRectangle)
            DrawTool::DrawRectangle(data);
        else if (data.drawType == FtDrawType::DrawCircle)
            DrawTool::DrawCircle(data);
        else
            DrawTool::DrawSector(data);
}

// Debug shapes

LineRenderer* DrawTool::GetLineRenderer(SceneObject& object)
{
    constexpr float c_width = 0.1f;
    auto* line = EngineExtension::TryAddComponent<LineRenderer>(object);
    line->startWidth = line->endWidth = c_width;
    return line;
}

/// Point at the radius, rotated about the vertical axis.
static Vector3 Around(const DrawLineData& data, float degrees)
{
    // `forward` must have length 1, or the distance from the centre is no longer the radius.
    return data.center + data.radius * (AngleAxis(degrees, c_up) * data.forward);
}

void DrawTool::DrawSector(const DrawLineData& data)
{
    constexpr int c_points = 100;
    // The first and the last point stay at the centre, which closes the outline. Those between lie
    // on the arc: with an angle of 90 they start at -45 degrees and go on in steps of 0.9.
    std::vector<Vector3> points(c_points, data.center);
    for (int i = 1; i < c_points - 1; ++i)
        points[std::size_t(i)] = Around(data, float(i - 1) * data.angle / c_points - data.angle / 2);
    GetLineRenderer(*data.linObj)->SetPositions(std::move(points));
}

void DrawTool::DrawCircle(const DrawLineData& data)
{
    constexpr int c_pieces = 100;
    std::vector<Vector3> points;
    // Runs to 100 inclusive, so the last of the 101 points, at 360 degrees, meets the first and
    // closes the circle.
    for (int i = 0; i <= c_pieces; ++i)
        points.push_back(Around(data, 360.0f / c_pieces * float(i)));
    GetLineRenderer(*data.linObj)->SetPositions(std::move(points));
}

void DrawTool::DrawRectangle(const DrawLineData& data)
{
    // The centre is the middle of the near edge, not of the area: width 4 and length 10 reach 2 to
    // each side and 10 ahead. The fifth point repeats the first to close the outline.
    const Vector3 side = data.right * (data.width / 2), ahead = data.forward * data.length;
    const Vector3 left = data.center - side, right = data.center + side;
    GetLineRenderer(*data.linObj)->SetPositions({left, left + ahead, right + ahead, right, left});
}

/*
 * Draws the area of an entity query as a red outline, with a disc at each entity it found. With
 * simulate set, Update runs the component's own query on each frame and draws it at constant
 * opacity. Otherwise Draw takes over the last query from the static state of RirUderoAreaUtility,
 * and Update lets that picture fade out. Queries leave their results in that shared state, so
 * drawing has to follow the query before another one replaces it.
 */
#include "client/world/displays/EntityTargetDraw.h"

#include "client/world/entities/GMEntityManager.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Register.h"
#include "engine/rendering/device/Graphics.h"

using namespace RirUdero;
using Area = RirUderoAreaUtility;

// Also the start of the fade: at 0.2 per second, 0.5 lasts 2.5 seconds.
static constexpr float c_opacity = 0.5f;

REGISTER(EntityTargetDraw, Component)
{
    using D = EntityTargetDraw;
    c.Field<&D::simulate>("simulate");
    c.Field<&D::target>("target");
    c.Field<&D::areaType>("areaType");
    c.Field<&D::circleRadius>("circleRadius");
    c.Field<&D::circleOffsetDis>("circleOffsetDis");
    c.Field<&D::circleOffsetAngle>("circleOffsetAngle");
    c.Field<&D::rectWidth>("rectWidth");
    c.Field<&D::rectHeight>("rectHeight");
    c.Field<&D::rectOffsetAngle>("rectOffsetAngle");
    c.Field<&D::fanRadius>("fanRadius");
    c.Field<&D::fanAngle>("fanAngle");
    c.Field<&D::fanOffsetAngle>("fanOffsetAngle");
    c.Field<&D::alpha>("alpha", Marks::ReadWrite);
    c.Operation<&D::Draw>("Draw");
    c.Operation<&D::TestDraw>("TestDraw");
    c.Operation<&D::DrawRectangle>("DrawRectangle");
    c.Operation<&D::DrawCircle>("DrawCircle");
    c.Operation<&D::Drawfan>("Drawfan");
    c.Operation<&D::GetMaterial>("GetMaterial");
    c.Operation<&D::GetCircleMesh>("GetCircleMesh");
    c.Property<&D::lineRenderer>("lineRenderer");
}

EXTEND(GMEntity)
{
    c.Property<&GMEntity::entityTargetDraw>("entityTargetDraw");
}

// Adds the component on first use, so reading the property changes the object. Returns null while
// the entity has no game object.
EntityTargetDraw* GMEntity::entityTargetDraw()
{
    if (!m_EntityTargetDraw && m_gameObject)
        m_EntityTargetDraw = m_gameObject->AddComponent<EntityTargetDraw>();
    return m_EntityTargetDraw;
}

void GMEntity::DropTargetDraw()
{
    if (m_EntityTargetDraw)
        ::Destroy(m_EntityTargetDraw);
    // Cleared so that the next use of the property adds a new component.
    m_EntityTargetDraw = nullptr;
}

// Lines and discs

Material* EntityTargetDraw::GetMaterial()
{
    // Shared by the lines and discs of all these components, so values that differ between draws
    // belong in a property block. If the shader is not found, nothing is stored and the next call
    // searches again.
    static State<Ref<Material>> s_material;
    if (!s_material)
    {
        Shader* shader = Shader::Find("Hidden/Internal-Colored");
        if (!shader)
            return nullptr;
        s_material = New<Material>(shader);
        s_material->SetInt("_SrcBlend", 5);
        s_material->SetInt("_DstBlend", 10);
        s_material->SetInt("_Cull", 0);
        s_material->SetInt("_ZWrite", 1);
        s_material->SetInt("_ZTest", 0);
    }
    return s_material;
}

// Turns a direction about the vertical axis, so the outlines stay level; 0 degrees leaves it as it
// is.
static Vector3 Turned(float degrees, Vector3 direction = c_forward)
{
    return AngleAxis(degrees, c_up) * direction;
}

// 20 steps of 18 degrees make 360, so the last of the 21 corners falls on the first and closes the
// ring.
static constexpr int c_corners = 21;
static constexpr float c_step = 18;

// Builds a flat disc of radius 1 once and shares it.
Mesh* EntityTargetDraw::GetCircleMesh()
{
    static State<Ref<Mesh>> s_mesh;
    if (!s_mesh)
    {
        s_mesh = New<Mesh>();
        std::vector<Vector3> corners;
        std::vector<std::uint32_t> triangles;
        for (int i = 0; i < c_corners; ++i)
            corners.push_back(Turned(c_step * float(i)));
        // The triangles fan out from corner 0, which lies on the rim, so no centre point is
        // needed. The last one, 0-19-20, has no area because corners 20 and 0 coincide.
        for (int i = 1; i < c_corners - 1; ++i)
            triangles.insert(triangles.end(), {0, std::uint32_t(i), std::uint32_t(i) + 1});
        s_mesh->setVertices(corners);
        s_mesh->setTriangles(triangles);
    }
    return s_mesh;
}

LineRenderer* EntityTargetDraw::lineRenderer()
{
    constexpr float c_width = 0.1f;
    if (!m_LineRenderer)
    {
        m_LineRenderer = AddComponent<LineRenderer>();
        m_LineRenderer->setSharedMaterial(GetMaterial());
        m_LineRenderer->startWidth = m_LineRenderer->endWidth = c_width;
        // Gives a new line its colour at once, so it is visible even if the caller sets no
        // opacity.
        ShowLine(c_opacity);
    }
    return m_LineRenderer;
}

// Needs an existing line renderer, so callers create or test it first. An opacity of 0 or less
// also disables the line, and that is how Update knows that the fade has ended.
void EntityTargetDraw::ShowLine(float opacity)
{
    m_LineRenderer->startColor = m_LineRenderer->endColor = {1, 0, 0, std::max(opacity, 0.0f)};
    m_LineRenderer->setEnabled(opacity > 0);
}

void EntityTargetDraw::DrawDisc(Vector3 at, Quaternion rotation, float opacity)
{
    // Carries the colour for this one draw, so discs of different opacity can share the material.
    PropertyBlock block;
    block.SetVector("_Color", {1, 0, 0, opacity});
    block.SetInt("_Cull", 2);
    if (Material* material = GetMaterial())
        Graphics::DrawMesh(GetCircleMesh(), at, rotation, material, 0, &block);
}

// Outlines of the component's own query, or else of the last query

const Transform& EntityTargetDraw::Stand() const
{
    // Used by the simulated outlines: they stand at the target if one is set, otherwise at the
    // component's own object.
    return target ? *target : *transform();
}

void EntityTargetDraw::Outline(AreaType area)
{
    switch (area)
    {
    case AreaType::Rect:
        return DrawRectangle();
    case AreaType::Circle:
        return DrawCircle();
    case AreaType::Fan:
        return Drawfan();
    }
}

// Outlines a rectangle that starts at the point and reaches ahead of it. With a width of 4 and a
// height of 6, the corners lie 2 to either side and 0 or 6 ahead. The fifth point repeats the
// first to close the line.
void EntityTargetDraw::DrawRectangle()
{
    Vector3 at = Area::targetPoint;
    float angle = Area::targetAngle; // includes the rectangle's offset angle
    if (simulate)
    {
        at = Stand().position();
        angle = Stand().eulerAngles().y + rectOffsetAngle;
    }
    else
    {
        // The fields take over the sizes of the last query, so values set on the component before
        // are lost.
        rectWidth = Area::rectWidth;
        rectHeight = Area::rectHeight;
    }
    const Vector3 side = Turned(angle, c_right) * (rectWidth / 2), ahead = Turned(angle) * rectHeight;
    lineRenderer()->SetPositions({at - side, at - side + ahead, at + side + ahead, at + side, at - side});
}

void EntityTargetDraw::DrawCircle()
{
    Vector3 at = Area::targetPoint;
    float angle = Area::targetAngle + Area::circleOffsetAngle;
    if (simulate)
    {
        angle = Stand().eulerAngles().y;
        // The centre lies away from the stand, in the direction of the offset angle. For a query
        // that has run, targetPoint is used as the centre without a further offset.
        at = Stand().position() + Turned(angle + circleOffsetAngle) * circleOffsetDis;
    }
    else
    {
        circleRadius = Area::circleRadius;
        circleOffsetAngle = Area::circleOffsetAngle;
    }
    std::vector<Vector3> ring;
    // The angle just decides where the ring begins; its shape comes from the radius.
    for (int i = 0; i < c_corners; ++i)
        ring.push_back(at + circleRadius * Turned(angle + c_step * float(i)));
    lineRenderer()->SetPositions(std::move(ring));
}

// Outlines a sector whose first and last points are its tip, with an arc between them that begins
// half the fan's angle to one side.
void EntityTargetDraw::Drawfan()
{
    constexpr float c_maxPoints = 200;
    Vector3 at = Area::targetPoint;
    float angle = Area::targetAngle;
    if (simulate)
    {
        at = Stand().position();
        angle = Stand().eulerAngles().y;
    }
    else
    {
        fanRadius = Area::fanRadius;
        fanAngle = Area::fanAngle;
        fanOffsetAngle = Area::fanOffsetAngle;
    }
    // Also turns away a NaN. The line then keeps the points it had.
    if (!(fanAngle >= 1))
        return;
    // About one point per degree, up to 200: an angle of 90 gives 90 points in steps of 1 degree,
    // and 360 gives 200 points in steps of 1.8.
    const int count = static_cast<int>(std::min(fanAngle, c_maxPoints));
    // All points start at the tip, and the loop moves just the inner ones out to the arc.
    std::vector<Vector3> points(static_cast<std::size_t>(count), at);
    for (int i = 1; i < count - 1; ++i)
        points[std::size_t(i)] += fanRadius * Turned(angle + fanOffsetAngle +
                                                     fanAngle / float(count) * float(i - 1) - fanAngle / 2);
    lineRenderer()->SetPositions(std::move(points));
}

// Restarts the fade at full opacity. The positions are stored, so the discs mark where the
// entities stood at this moment even if they move on.
void EntityTargetDraw::Draw()
{
    alpha = c_opacity;
    // Called for its effect: ShowLine needs the renderer to exist.
    lineRenderer();
    ShowLine(alpha);
    m_DrawEntityPos.clear();
    for (const std::int32_t id : Area::entityIds)
        if (const GMEntity* entity = GMEntityManager::GetEntity(id))
            m_DrawEntityPos.push_back(entity->worldPosition());
    // Takes the type of the last query, which may differ from the component's own areaType.
    Outline(Area::areaType);
}

// Own query

void EntityTargetDraw::Search() const
{
    // Runs the query with the component's own sizes; the results are read from the shared state by
    // the caller.
    const Vector3 at = transform()->position();
    const float angle = transform()->eulerAngles().y;
    switch (areaType)
    {
    case AreaType::Rect:
        Area::GetAreaRectEntitys(at.x, at.y, at.z, angle, rectWidth, rectHeight, rectOffsetAngle);
        break;
    case AreaType::Circle:
        Area::GetAreaCircleEntitys(at.x, at.y, at.z, angle, circleRadius, circleOffsetDis, circleOffsetAngle);
        break;
    case AreaType::Fan:
        Area::GetAreaFanEntitys(at.x, at.y, at.z, angle, fanRadius, fanAngle, fanOffsetAngle);
        break;
    }
}

void EntityTargetDraw::TestDraw()
{
    // The query must come first, since Draw reads what it left behind.
    Search();
    Draw();
}

void EntityTargetDraw::Update()
{
    if (simulate)
    {
        lineRenderer();
        ShowLine(c_opacity);
        Search();
        Outline(areaType);
        for (const std::int32_t id : Area::entityIds)
            if (const GMEntity* entity = GMEntityManager::GetEntity(id))
                DrawDisc(entity->worldPosition(), entity->transform()->rotation(), c_opacity);
        // A simulated picture is made anew on each frame and does not fade.
        return;
    }
    // Nothing has been drawn yet, or the fade is over.
    if (!m_LineRenderer || !m_LineRenderer->enabled())
        return;
    constexpr float c_fading = 0.2f; // in seconds
    // Scaled by the frame time, so the fade does not depend on the frame rate: a frame of 0.05
    // seconds takes off 0.01.
    alpha -= c_fading * static_cast<float>(Clock::deltaTime());
    ShowLine(alpha);
    for (const Vector3 at : m_DrawEntityPos)
        DrawDisc(at, c_identity, alpha);
    // ShowLine has disabled the line by now, so later updates stop at the test above.
    if (alpha <= 0)
        m_DrawEntityPos.clear();
}

/*
 * Builds a flat fan of triangles for a sector and gives it to the object's mesh filter. Update
 * asks the creator in each frame, and CreateMesh answers with the cached mesh unless checkDiff
 * finds a large enough change. The creator's fields hold the values of the cached mesh and not of
 * the last request, so small changes add up until they cause a new one.
 */
#include "client/scene/lines/SectorProgressBar.h"

#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"

#include <numbers>

using Creator = SectorProgressBar::SectorMeshCreator;

REGISTER(SectorProgressBar::SectorMeshCreator, Counted)
{
    c.Field<&Creator::radius>("radius");
    c.Field<&Creator::startAngleDegree>("startAngleDegree");
    c.Field<&Creator::angleDegree>("angleDegree");
    c.Field<&Creator::segments>("segments");
    c.Field<&Creator::cacheMesh>("cacheMesh");
    c.Operation<&Creator::CreateMesh>("CreateMesh");
    c.Operation<&Creator::Create>("Create");
    c.Operation<&Creator::checkDiff>("checkDiff");
}

REGISTER(SectorProgressBar, Component)
{
    c.Field<&SectorProgressBar::radius>("radius");
    c.Field<&SectorProgressBar::startAngleDegree>("startAngleDegree");
    c.Field<&SectorProgressBar::angleDegree>("angleDegree");
    c.Field<&SectorProgressBar::segments>("segments");
    c.Field<&SectorProgressBar::angleDegreePrecision>("angleDegreePrecision");
    c.Field<&SectorProgressBar::radiusPrecision>("radiusPrecision");
}

void SectorProgressBar::OnCreate()
{
    meshFilter = GetComponent<MeshFilter>();
}

void SectorProgressBar::Update()
{
    if (!meshFilter)
        return;
    const Ref<Mesh> mesh = creator->CreateMesh(radius, startAngleDegree, angleDegree, segments,
                                               angleDegreePrecision, radiusPrecision);
    if (meshFilter->sharedMesh() != mesh)
        meshFilter->setSharedMesh(mesh);
}

bool Creator::checkDiff(float newRadius, float newStart, float newAngle, std::int32_t newSegments,
                        std::int32_t anglePrecision, std::int32_t lengthPrecision) const
{
    // With a precision of 1000, a change of 0.0005 scales to 0.5 and is ignored, while 0.002
    // scales to 2 and counts. The negated comparison makes NaN count as different.
    const auto differs = [](float a, float b, std::int32_t precision)
    { return !(std::abs((a - b) * static_cast<float>(precision)) < 1); };
    // The start angle has a fixed precision of 1, so it must turn by a whole degree before the
    // mesh changes.
    return newSegments != segments || differs(newStart, startAngleDegree, 1) ||
           differs(newAngle, angleDegree, anglePrecision) || differs(newRadius, radius, lengthPrecision);
}

Ref<Mesh> Creator::CreateMesh(float newRadius, float newStart, float newAngle, std::int32_t newSegments,
                              std::int32_t anglePrecision, std::int32_t lengthPrecision)
{
    // One infinite or NaN value makes the sum not finite, so a single test covers all three. The
    // old mesh is then kept, or null if there is none.
    if (!std::isfinite(newRadius + newStart + newAngle))
        return cacheMesh;
    if (cacheMesh && !checkDiff(newRadius, newStart, newAngle, newSegments, anglePrecision, lengthPrecision))
        return cacheMesh;
    radius = newRadius;
    startAngleDegree = newStart;
    angleDegree = newAngle;
    // Stored as requested, before Create limits it. If the limited number were stored, a request
    // for 0 segments would differ from it in each frame and rebuild the mesh every time.
    segments = newSegments;
    return cacheMesh = Create(newRadius, newStart, newAngle, newSegments);
}

Ref<Mesh> Creator::Create(float newRadius, float newStart, float newAngle, std::int32_t newSegments) const
{
    constexpr int c_max = 4096;
    // At least one segment, as the loop divides by this number.
    const int count = std::clamp(newSegments, 1, c_max);
    std::vector<Vector3> vertices{c_zero};
    std::vector<Vector2> uv{Vector2(0.5f)};
    std::vector<std::uint32_t> triangles;
    for (int k = 0; k <= count; ++k)
    {
        // Goes from the far edge back to the start: 45 and 100 degrees in 10 segments give 145,
        // 135 and so on down to 45. This direction decides the winding of the triangles.
        const float degrees =
            newStart + newAngle - newAngle * static_cast<float>(k) / static_cast<float>(count);
        const float angle = degrees * std::numbers::pi_v<float> / 180;
        const Vector2 way(std::cos(angle), std::sin(angle));
        vertices.emplace_back(way.x * newRadius, 0, way.y * newRadius);
        // Maps the direction from -1..1 to 0..1, so the texture's middle lies on the centre
        // vertex.
        uv.push_back(Vector2(0.5f) + way * 0.5f);
        // Vertex 0 is the centre, so rim point k is vertex k + 1; the first triangle is 0, 1, 2.
        // The last rim point only closes the triangle before it.
        if (k < count)
            for (const int corner : {0, k + 1, k + 2})
                triangles.push_back(static_cast<std::uint32_t>(corner));
    }
    auto mesh = New<Mesh>();
    mesh->setVertices(std::move(vertices));
    mesh->setUv(std::move(uv));
    mesh->setTriangles(std::move(triangles));
    return mesh;
}

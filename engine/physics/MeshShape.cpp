/*
 * Casts rays and convex shapes against a triangle mesh with any position, rotation and scale, and
 * tests for overlaps with it. Triangles holds the data in the mesh's own space with Bullet's tree
 * over it, while MeshShape adds the matrix and its inverse; Set must have returned true before a
 * query runs. Queries carry their ray or box into local space to search the tree, but measure
 * distances in the world. A cast replaces the touch it gets only with a nearer one, so that touch
 * also limits the search.
 */
#include "engine/physics/MeshShape.h"

#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

namespace collision
{
namespace
{
/// One triangle in the world. It can be touched from its front only.
struct Facet
{
    btVector3 corners[3];
    btVector3 normal;

    Facet(const btVector3* local, const btTransform& toWorld, bool mirrored)
    {
        for (int i = 0; i < 3; ++i)
            corners[i] = toWorld * local[i];
        // Mirroring reverses the winding; without the swap the normal would point out of the back.
        if (mirrored)
            std::swap(corners[1], corners[2]);
        normal = (corners[1] - corners[0]).cross(corners[2] - corners[0]);
        btScalar length = normal.length();
        // A triangle squeezed to nothing gets a zero normal, so that HeightOf gives 0 instead of
        // NaN.
        normal = length > 0 ? normal / length : btVector3(0, 0, 0);
    }

    btScalar HeightOf(const btVector3& point) const { return normal.dot(point - corners[0]); }

    /// Whether the point lies straight over or under it.
    bool Covers(const btVector3& point) const
    {
        // The point must not lie outside any of the three sides. Its height drops out, because
        // only the part of the cross product along the normal counts. A point right on a side is
        // covered, so neighbours leave no gap.
        for (int i = 0; i < 3; ++i)
            if ((corners[(i + 1) % 3] - corners[i]).cross(point - corners[i]).dot(normal) < 0)
                return false;
        return true;
    }

    btTriangleShape Solid() const
    {
        btTriangleShape shape(corners[0], corners[1], corners[2]);
        // Bullet's default margin would make the flat triangle thick.
        shape.setMargin(0);
        return shape;
    }

    /// Cheaper than the distance, which few pairs need.
    bool IsTouchedBy(const btConvexShape& other, const btTransform& place) const
    {
        const btVector3 center = place.getOrigin();
        // A vector times the basis is turned from the world into the shape's own axes. The result
        // is the point that reaches furthest towards the back of the triangle.
        const btVector3 foremost = place * other.localGetSupportingVertex(-normal * place.getBasis());
        const btScalar above = HeightOf(center), below = HeightOf(foremost);
        if (above < 0 || below >= 0)
            return false;
        // The line from the centre to that point lies inside the convex shape. With above 3 and
        // below -1 it crosses the plane at 3 / 4 of its length; if the triangle covers that spot,
        // they touch.
        return Covers(center + (foremost - center) * (above / (above - below))) ||
               SignedDistance(other, place, Solid(), btTransform::getIdentity()).distance < 0;
    }

    bool Hit(const Sweep& sweep, Touch& nearest) const
    {
        btScalar approach = -sweep.direction.dot(normal);
        if (approach <= c_slide)
            return false;
        // The point of the moving shape that reaches the plane first.
        btVector3 foremost =
            sweep.from + sweep.rotation * sweep.shape->localGetSupportingVertex(-normal * sweep.rotation);
        // The height shrinks by `approach` for each unit of way: from a height of 2 with an
        // approach of 0.5, the plane is reached after 4.
        btScalar way = HeightOf(foremost) / approach;
        if (way >= nearest.distance)
            return false;
        // No other point of the shape reaches the plane earlier, so a covered spot is the exact
        // hit and the costly cast can be left out.
        if (way >= 0 && Covers(foremost + sweep.direction * way))
        {
            nearest = {way, foremost + sweep.direction * way, normal};
            return true;
        }
        btTriangleShape shape = Solid();
        if (way < 0)
        {
            // This is the foremost point mirrored through the centre. For a shape that is
            // symmetric about its centre, it is the last one to pass the plane.
            if (HeightOf(sweep.from * 2 - foremost) < 0) // all of it is behind
                return false;
            Touch start = SignedDistance(*sweep.shape, sweep.At(0), shape, btTransform::getIdentity());
            if (start.distance <= 0)
            {
                // A sweep that already touches at its start stops at distance 0, with the
                // triangle's normal rather than the direction of the shallowest way out.
                nearest = {0, start.point, normal};
                return true;
            }
        }
        return HitByConvex(sweep, shape, btTransform::getIdentity(), nearest);
    }
};

template <class F>
struct Visitor final : btTriangleCallback
{
    F visit;

    explicit Visitor(F f) : visit(std::move(f)) {}
    void processTriangle(btVector3* corners, int, int) override { visit(corners); }
};

/// The box around a box that is moved, turned and stretched.
std::pair<btVector3, btVector3> BoxIn(const btTransform& to, const btVector3& min, const btVector3& max)
{
    btVector3 center = to * ((min + max) / 2);
    // Absolute values add up the furthest reach on each axis without visiting eight corners: a
    // half size of (2, 1, 1) turned by 90 degrees about y becomes (1, 1, 2).
    btVector3 reach = to.getBasis().absolute() * ((max - min) / 2);
    return {center - reach, center + reach};
}
} // namespace

Triangles::Triangles(std::span<const Vector3> vertices, std::span<const std::uint32_t> indices)
    : m_vertices(vertices.begin(), vertices.end())
{
    m_indices.reserve(indices.size());
    // One or two indices left over at the end are ignored: seven of them make two triangles.
    for (std::size_t i = 0; i + 2 < indices.size(); i += 3)
    {
        std::uint32_t a = indices[i], b = indices[i + 1], c = indices[i + 2];
        if (std::max({a, b, c}) >= vertices.size())
            continue;
        float area = glm::length(glm::cross(vertices[b] - vertices[a], vertices[c] - vertices[a]));
        // Vertices that are NaN or infinite give such an area too, so they never get into the box.
        if (!std::isfinite(area) || area == 0)
            continue;
        m_indices.insert(m_indices.end(), {a, b, c});
        for (std::uint32_t corner : {a, b, c})
        {
            m_min.setMin(ToBullet(vertices[corner]));
            m_max.setMax(ToBullet(vertices[corner]));
        }
    }
    // No tree exists then, so tree() must not be called. MeshShape::Set gives false for such a
    // set.
    if (empty())
        return;

    btIndexedMesh mesh;
    mesh.m_numTriangles = static_cast<int>(m_indices.size() / 3);
    mesh.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(m_indices.data());
    mesh.m_triangleIndexStride = 3 * sizeof(std::uint32_t);
    mesh.m_numVertices = static_cast<int>(m_vertices.size());
    mesh.m_vertexBase = reinterpret_cast<const unsigned char*>(m_vertices.data());
    mesh.m_vertexStride = sizeof(Vector3);
    mesh.m_vertexType = PHY_FLOAT;
    // The view keeps pointers into m_vertices and m_indices, so neither may change from here on.
    m_view.addIndexedMesh(mesh);
    // Bullet's compressed tree has 21 bits for the number of a triangle.
    bool compressed = mesh.m_numTriangles < 1 << 21;
    m_tree.emplace(&m_view, compressed);
    m_tree->setMargin(0);
}

bool MeshShape::Set(std::shared_ptr<const Triangles> triangles, const Matrix4& toWorld)
{
    m_triangles = std::move(triangles);
    // Matrix4 is indexed by column first, but Bullet takes rows, hence the swapped indices.
    btMatrix3x3 axes(toWorld[0][0], toWorld[1][0], toWorld[2][0], toWorld[0][1], toWorld[1][1], toWorld[2][1],
                     toWorld[0][2], toWorld[1][2], toWorld[2][2]);
    m_toWorld = btTransform(axes, ToBullet(Vector3(toWorld[3])));
    btScalar volume = axes.determinant();
    // A matrix that flattens the mesh has no usable inverse. The limit is reached by a uniform
    // scale of 0.000001. After false, the inverse and the box still have their earlier values.
    if (!m_triangles || m_triangles->empty() || !IsFinite(m_toWorld) || std::abs(volume) < 1e-18)
        return false;
    m_mirrored = volume < 0;
    m_toLocal.setBasis(axes.inverse());
    // Done by hand, since btTransform's own inverse only transposes the basis, which is wrong with
    // scale.
    m_toLocal.setOrigin(m_toLocal.getBasis() * -m_toWorld.getOrigin());
    std::tie(min, max) = BoxIn(m_toWorld, m_triangles->min(), m_triangles->max());
    return true;
}

bool MeshShape::HitByRay(const Sweep& ray, Touch& nearest) const
{
    struct RayVisitor final : btTriangleRaycastCallback
    {
        const MeshShape& mesh;
        const Sweep& ray;
        btScalar length;
        bool startsOn; ///< the triangle on which the ray starts counts too
        const btVector3* corners = nullptr;
        btVector3 normal;

        // The ray runs in local space, where mirroring has not touched the winding, so the filter
        // for back faces holds. A fraction of the local ray is the same fraction of the world's.
        RayVisitor(const MeshShape& of, const Sweep& way, btScalar start, btScalar end)
            : btTriangleRaycastCallback(of.m_toLocal * way.At(start).getOrigin(),
                                        of.m_toLocal * way.At(end).getOrigin(), kF_FilterBackfaces)
            , mesh(of)
            , ray(way)
            , length(end - start)
            , startsOn(start < 0)
        {
        }
        void processTriangle(btVector3* triangle, int part, int index) override
        {
            corners = triangle;
            btTriangleRaycastCallback::processTriangle(triangle, part, index);
        }
        btScalar reportHit(const btVector3& hitNormal, btScalar part, int, int) override
        {
            // Under uneven scale a normal needs the transposed inverse, and a vector times the
            // inverse basis gives just that.
            btVector3 upright = (hitNormal * mesh.m_toLocal.getBasis()).normalized();
            btScalar height = -upright.dot(ray.direction) * part * length;
            // A ray that starts on a triangle ignores it. Returning the old fraction lets the
            // search go on as if nothing had been hit.
            if (!startsOn && height < c_touch &&
                Facet(corners, mesh.m_toWorld, mesh.m_mirrored).Covers(ray.from))
                return m_hitFraction;
            normal = upright;
            return part;
        }
    };

    // Whoever stands on a floor finds it below: a ray straight down starts a little higher.
    btScalar start = ray.direction.y() < -0.999999 ? -c_touch : 0;
    RayVisitor visitor(*this, ray, start, nearest.distance);
    m_triangles->tree().performRaycast(&visitor, visitor.m_from, visitor.m_to);
    if (visitor.m_hitFraction >= 1)
        return false;
    // The raised start may put the hit before the real start of the ray, which then counts as
    // distance 0.
    btScalar distance = std::max(0.0, start + visitor.m_hitFraction * visitor.length);
    nearest = {distance, ray.At(distance).getOrigin(), visitor.normal};
    return true;
}

bool MeshShape::Hit(const Sweep& sweep, Touch& nearest) const
{
    if (!sweep.shape)
        return HitByRay(sweep, nearest);
    bool hit = false;
    Visitor visitor([&](const btVector3* corners)
                    { hit |= Facet(corners, m_toWorld, m_mirrored).Hit(sweep, nearest); });
    btVector3 reach = m_toLocal.getBasis().absolute() * sweep.Reach();
    // The far end is worked out once, before the search. `nearest` shrinks with each hit, and
    // Facet::Hit turns down what lies beyond it.
    m_triangles->tree().performConvexcast(&visitor, m_toLocal * sweep.from,
                                          m_toLocal * sweep.At(nearest.distance).getOrigin(), -reach, reach);
    return hit;
}

bool MeshShape::Overlap(const btConvexShape& other, const btTransform& place, Touch& deepest) const
{
    btVector3 low, high;
    other.getAabb(place, low, high);
    auto [from, to] = BoxIn(m_toLocal, low, high);
    bool found = false;
    Visitor visitor(
        [&](const btVector3* corners)
        {
            Facet facet(corners, m_toWorld, m_mirrored);
            // Who is behind a surface has passed it.
            if (facet.HeightOf((low + high) / 2) < 0)
                return;
            Touch touch = SignedDistance(other, place, facet.Solid(), btTransform::getIdentity());
            // Depth is negative distance: after -0.1, a touch of -0.3 replaces it and one of -0.05
            // does not.
            if (touch.distance >= deepest.distance)
                return;
            deepest = touch;
            found = true;
        });
    m_triangles->tree().processAllTriangles(&visitor, from, to);
    return found;
}

/// For closed meshes: from inside, the nearest triangle above shows its back.
bool MeshShape::Contains(const btVector3& point) const
{
    struct RayVisitor final : btTriangleRaycastCallback
    {
        using btTriangleRaycastCallback::btTriangleRaycastCallback;
        bool back = false;
        btScalar reportHit(const btVector3& normal, btScalar part, int, int) override
        {
            // Returning `part` shortens the ray, so each report is nearer than the one before and
            // the last one decides.
            back = normal.dot(m_to - m_from) > 0;
            return part;
        }
    };
    // The ray ends clear above the highest triangle. From a point higher still, it runs down to
    // there and meets nothing.
    btVector3 top(point.x(), max.y() + 1, point.z());
    RayVisitor visitor(m_toLocal * point, m_toLocal * top, btTriangleRaycastCallback::kF_KeepUnflippedNormal);
    m_triangles->tree().performRaycast(&visitor, visitor.m_from, visitor.m_to);
    return visitor.back;
}

bool MeshShape::Overlaps(const Shape& other) const
{
    const auto* convex = dynamic_cast<const ConvexShape*>(&other);
    // A shape wholly inside a closed mesh touches none of its triangles, so its centre is tested
    // first.
    if (convex && Contains(convex->place().getOrigin()))
        return true;
    auto [from, to] = BoxIn(m_toLocal, other.min, other.max);
    bool found = false;
    Visitor visitor(
        [&](const btVector3* corners)
        {
            // The walk through the tree cannot be stopped, so the remaining triangles are just
            // passed over.
            if (found)
                return;
            const Facet facet(corners, m_toWorld, m_mirrored);
            Touch deepest{0};
            found = convex ? facet.IsTouchedBy(convex->shape(), convex->place())
                           : other.Overlap(facet.Solid(), btTransform::getIdentity(), deepest);
        });
    m_triangles->tree().processAllTriangles(&visitor, from, to);
    return found;
}
} // namespace collision

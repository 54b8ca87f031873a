#pragma once

#include "engine/physics/BoxCollider.h"
#include "engine/physics/CapsuleCollider.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/Physics.h"
#include "tests/support/Fixture.h"

#include <numeric>

namespace glm
{
inline void PrintTo(const vec3& v, std::ostream* out)
{
    *out << "(" << v.x << ", " << v.y << ", " << v.z << ")";
}
} // namespace glm

MATCHER_P2(NearTo, wanted, tolerance, "")
{
    return glm::length(arg - wanted) <= tolerance;
}

/// Things to stand on and to run into.
class PhysicsTest : public FrameTest
{
protected:
    static BoxCollider* Box(Vector3 position, Vector3 size, std::string name = "box")
    {
        auto* box = SceneObject::Make(std::move(name))->AddComponent<BoxCollider>();
        box->transform()->setPosition(position);
        box->setSize(size);
        return box;
    }

    static MeshCollider* Surface(const std::vector<Vector3>& corners, std::string name = "mesh")
    {
        Ref<Mesh> mesh = New<Mesh>();
        mesh->setVertices(corners);
        std::vector<std::uint32_t> indices(corners.size());
        std::iota(indices.begin(), indices.end(), 0);
        mesh->setTriangles(indices);
        auto* collider = SceneObject::Make(std::move(name))->AddComponent<MeshCollider>();
        collider->setMesh(mesh);
        return collider;
    }

    /// Two triangles, seen from the side to which a, b, c, d run clockwise.
    static std::vector<Vector3> Quad(Vector3 a, Vector3 b, Vector3 c, Vector3 d)
    {
        return {a, b, c, a, c, d};
    }

    /// Level ground at a height, 100 by 100 around the y axis.
    static MeshCollider* Floor(float height)
    {
        return Surface(Quad({-50, height, -50}, {-50, height, 50}, {50, height, 50}, {50, height, -50}),
                       "floor");
    }
};

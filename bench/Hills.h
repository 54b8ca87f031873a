#pragma once

#include "engine/objects/Layers.h"
#include "engine/objects/Scene.h"
#include "engine/physics/MeshCollider.h"
#include "engine/rendering/camera/Camera.h"

#include <cmath>
#include <cstdio>

/// Ground between heights 8 and 12 around the origin: squares of a unit, two triangles each.
inline Ref<Mesh> Hills(int side)
{
    std::vector<Vector3> vertices;
    std::vector<std::uint32_t> triangles;
    for (int z = 0; z <= side; ++z)
        for (int x = 0; x <= side; ++x)
        {
            vertices.emplace_back(x - side / 2, 10 + std::sin(x * 0.1f) + std::cos(z * 0.13f), z - side / 2);
            if (x == side || z == side)
                continue;
            const std::uint32_t at = static_cast<std::uint32_t>(z * (side + 1) + x), up = at + side + 1;
            for (const std::uint32_t corner : {at, up, up + 1, up + 1, at + 1, at})
                triangles.push_back(corner);
        }
    auto mesh = New<Mesh>();
    mesh->setVertices(std::move(vertices));
    mesh->setTriangles(std::move(triangles));
    std::printf("  %zu triangles\n", mesh->triangles().size() / 3);
    return mesh;
}

/// A scene with such a floor, which it gives, and a camera that sees its middle.
inline SceneObject* MakeHills(int side)
{
    Scenes::Create("Hills");
    SceneObject* floor = SceneObject::Make("floor");
    floor->setLayer(Layers::Find("Floor"));
    floor->AddComponent<MeshCollider>()->setMesh(Hills(side));
    SceneObject* eye = SceneObject::Make("eye");
    eye->tag = "MainCamera";
    eye->AddComponent<Camera>();
    eye->transform()->setPosition({0, 60, -90});
    eye->transform()->LookAt({0, 10, 0});
    return floor;
}

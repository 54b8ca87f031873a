#pragma once

#include "engine/rendering/renderers/MeshFilter.h"

/// Draws a flat sector of a disc on the ground. Its size can change in each frame.
class SectorProgressBar : public Component
{
    REGISTERED(SectorProgressBar)

public:
    /// Creates the mesh, and keeps it until it would look different.
    class SectorMeshCreator : public Counted
    {
        REGISTERED(SectorMeshCreator)

    public:
        float radius = 0, startAngleDegree = 0, angleDegree = 0;
        std::int32_t segments = 0;
        Ref<Mesh> cacheMesh;

        Ref<Mesh> CreateMesh(float radius, float startAngleDegree, float angleDegree, std::int32_t segments,
                             std::int32_t angleDegreePrecision, std::int32_t radiusPrecision);
        /// Returns a new mesh in each call.
        Ref<Mesh> Create(float radius, float startAngleDegree, float angleDegree,
                         std::int32_t segments) const;
        /// Returns whether the cached mesh differs too much from these values.
        bool checkDiff(float radius, float startAngleDegree, float angleDegree, std::int32_t segments,
                       std::int32_t angleDegreePrecision, std::int32_t radiusPrecision) const;
    };

    float radius = 5;
    float startAngleDegree = 45;
    float angleDegree = 100;
    std::int32_t segments = 10; ///< triangles
    // Changes below 1 / precision keep the mesh.
    std::int32_t angleDegreePrecision = 1000;
    std::int32_t radiusPrecision = 1000;

protected:
    void OnCreate() override;
    void Update() override;

private:
    Ref<MeshFilter> meshFilter;
    Ref<SectorMeshCreator> creator = New<SectorMeshCreator>();
};

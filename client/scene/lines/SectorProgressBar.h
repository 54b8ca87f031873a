#pragma once

#include "engine/rendering/renderers/MeshFilter.h"

/// Shows a flat slice of a disc on the ground, whose size can change from frame to frame.
class SectorProgressBar : public Component
{
    REGISTERED(SectorProgressBar)

public:
    /// Makes the shape, and keeps it until it would look different.
    class SectorMeshCreator : public Counted
    {
        REGISTERED(SectorMeshCreator)

    public:
        float radius = 0, startAngleDegree = 0, angleDegree = 0;
        std::int32_t segments = 0;
        Ref<Mesh> cacheMesh;

        Ref<Mesh> CreateMesh(float radius, float startAngleDegree, float angleDegree, std::int32_t segments,
                             std::int32_t angleDegreePrecision, std::int32_t radiusPrecision);
        /// Always a new one.
        Ref<Mesh> Create(float radius, float startAngleDegree, float angleDegree,
                         std::int32_t segments) const;
        /// Whether the kept shape is too far from these numbers.
        bool checkDiff(float radius, float startAngleDegree, float angleDegree, std::int32_t segments,
                       std::int32_t angleDegreePrecision, std::int32_t radiusPrecision) const;
    };

    float radius = 5;
    float startAngleDegree = 45;
    float angleDegree = 100;
    std::int32_t segments = 10; ///< triangles
    // Changes of less than one part of so many leave the shape as it is.
    std::int32_t angleDegreePrecision = 1000;
    std::int32_t radiusPrecision = 1000;

protected:
    void OnCreate() override;
    void Update() override;

private:
    Ref<MeshFilter> meshFilter;
    Ref<SectorMeshCreator> creator = New<SectorMeshCreator>();
};

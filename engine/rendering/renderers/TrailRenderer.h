#pragma once

#include "engine/rendering/renderers/Renderer.h"

/// Trail of a moving object, such as a blade. Uses game time.
class TrailRenderer : public Renderer
{
    REGISTERED(TrailRenderer)

public:
    bool emitting = true; ///< false: adds no points, and the trail fades out
    float time = 0.4f;    ///< lifetime of a point, in seconds
    float minVertexDistance = 0.1f;
    float startWidth = 1; ///< at the object
    float endWidth = 1;   ///< at the end
    Color startColor = c_white;
    Color endColor{1, 1, 1, 0};
    /// Covers the area that the object's up axis sweeps, as for a blade; otherwise it faces the camera.
    bool sweepsUpAxis = false;

    int positionCount() const { return static_cast<int>(m_points.size()); }
    void Clear() { m_points.clear(); }

    Bounds bounds() const override;
    void AddDraws(const View& view, DrawList& list) override;

protected:
    void OnEnable() override;
    void LateUpdate() override;

private:
    struct Point
    {
        Vector3 position;
        Vector3 up;
        double born;
        bool isFirst; ///< not connected to the point before
    };
    /// Adds the part of the trail between two interruptions. Newest point first.
    void AddStroke(std::span<const Point> stroke, const View& view);

    std::vector<Point> m_points; ///< oldest first
    bool m_wasEmitting = false;
    std::vector<Vertex> m_corners; ///< referenced by the draws
};

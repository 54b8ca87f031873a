#pragma once

#include "engine/rendering/renderers/Renderer.h"

/// The trail that a moving object leaves behind, such as that of a blade. It runs on game time.
class TrailRenderer : public Renderer
{
    REGISTERED(TrailRenderer)

public:
    bool emitting = true; ///< what is there fades out without it
    float time = 0.4f;    ///< seconds until a point has faded
    float minVertexDistance = 0.1f;
    float startWidth = 1; ///< at the object
    float endWidth = 1;   ///< at the far end
    Color startColor = c_white;
    Color endColor{1, 1, 1, 0};
    /// The trail is the sheet that the object's up axis sweeps, as a blade does; otherwise it faces the camera.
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
        bool isFirst; ///< nothing leads to it from the one before
    };
    /// From the newest point of one stroke to its oldest.
    void AddStroke(std::span<const Point> stroke, const View& view);

    std::vector<Point> m_points; ///< the oldest first
    bool m_wasEmitting = false;
    std::vector<Vertex> m_corners; ///< lent to the draws
};

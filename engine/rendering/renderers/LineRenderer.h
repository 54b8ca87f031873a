/*
 * Declares a renderer for lines whose points, widths and colours can be changed at run time. The
 * setters only store the values; the ribbon is built from them when a view asks for draws.
 */
#pragma once

#include "engine/rendering/renderers/Renderer.h"

// Stretch runs the texture once along the whole line, Tile repeats it in proportion to the line's
// width.
enum class LineTextureMode : std::uint8_t
{
    Stretch,
    Tile
};

/// Draws a ribbon along its points that always faces the camera.
class LineRenderer : public Renderer
{
    REGISTERED(LineRenderer)

public:
    int positionCount() const { return static_cast<int>(m_points.size()); }
    // Added points start at zero, and existing ones stay: a count of -5 empties the line, 20000
    // gives 16384 points.
    void setPositionCount(int count) { m_points.resize(std::clamp(count, 0, c_maxPoints), Vector3(0)); }
    // An index outside the list throws, also a negative one, which becomes a huge unsigned number.
    Vector3 GetPosition(int index) const { return m_points.at(index); }
    void SetPosition(int index, Vector3 position) { m_points.at(index) = position; }
    const std::vector<Vector3>& positions() const { return m_points; }
    void SetPositions(std::vector<Vector3> positions) { m_points = std::move(positions); }

    bool useWorldSpace = true;
    bool loop = false;
    float startWidth = 1;
    float endWidth = 1;
    Color startColor = c_white;
    Color endColor = c_white;
    int alphaKeyCount = 2;
    LineTextureMode textureMode = LineTextureMode::Stretch;

    static constexpr int c_maxPoints = 16384; ///< maximum for one draw call

    Bounds bounds() const override;
    void AddDraws(const View& view, DrawList& list) override;

private:
    std::vector<Vector3> m_points;
    std::vector<Vertex> m_ribbon; ///< referenced by the draws
};

ENUMERATION(LineTextureMode)

#pragma once

#include "tools/studio/Skeleton.h"

#include <nlohmann/json_fwd.hpp>

/// Builds one mesh out of shapes.
class ShapeMesh
{
public:
    ShapeMesh(const Skeleton& skeleton, const std::map<std::string, Vector3>& palette)
        : m_skeleton(skeleton)
        , m_palette(palette)
    {
    }

    void Add(const ShapeSketch& shape);

    /// The bones that move it, in the order in which it numbers them.
    const std::vector<int>& bones() const { return m_bones; }
    /// As a content file has it.
    nlohmann::ordered_json ToJson() const;
    Vector3 lowest() const { return m_lowest; }
    Vector3 highest() const { return m_highest; }

private:
    struct Vertex
    {
        Vector3 at, normal;
        Vector3 color;
        Vector2 uv;
        std::array<int, 4> bones{};
        std::array<float, 4> weights{};
    };
    struct Corner
    {
        Vector3 at;
        Vector2 part; ///< of the way around and along the shape
    };

    void AddOne(const ShapeSketch& shape, bool isMirrored);
    static std::vector<Corner> CornersOf(const ShapeSketch& shape,
                                         const std::vector<std::vector<float>>& rings, bool isMirrored);
    void AddTriangle(const ShapeSketch& shape, const std::vector<int>& bones, std::array<Corner, 3> corners,
                     Vector3 inside);
    void Smooth(std::size_t first);
    Vector3 ColorOf(const ShapeSketch& shape, float place) const;
    void Weigh(Vertex& vertex, const std::vector<int>& bones);
    int NumberOf(int bone);

    const Skeleton& m_skeleton;
    const std::map<std::string, Vector3>& m_palette;
    std::vector<Vertex> m_vertices; ///< three for each triangle
    std::vector<int> m_bones;
    Vector3 m_lowest{1e9f}, m_highest{-1e9f};
};

#pragma once

#include "engine/rendering/device/Draw.h"
#include "engine/rendering/gl/GlObject.h"

/// Dynamic batching: merges shapes that differ only in their vertices, so that a canvas takes few draw calls.
class GlBatch
{
public:
    bool empty() const { return m_triangles.empty(); }
    /// Whether the shape can join the batch.
    bool Takes(const Draw& draw, const Shader& shader, int pass) const;
    void Start(const Draw& draw, const Shader& shader, int pass);
    /// Adds the vertices, transformed to world space.
    void Add(const Draw& draw);
    void Clear();

    /// Settings that all shapes of the batch share.
    const Draw& look() const { return m_look; }
    const Shader& shader() const { return *m_shader; }
    int pass() const { return m_pass; }

    struct Uploaded
    {
        GLuint vertexArray;
        GLsizei count; ///< of indices to draw
    };
    /// Uploads the attributes that a program reads: one bit for each location. The batch is empty afterwards.
    Uploaded Upload(std::uint32_t read);
    /// Tells the current vertex array how batches store these attributes in the current vertex buffer; gives the size of
    /// a vertex.
    static std::size_t DescribeVertices(std::uint32_t read);

private:
    /// Vertex layout with only the attributes that some programs read.
    struct VertexLayout
    {
        std::uint32_t read;
        std::size_t size = 0; ///< of a vertex
        GlObject array{GlObject::VertexArray};
    };
    VertexLayout& LayoutFor(std::uint32_t read);

    Draw m_look;
    Clip m_clip;
    const Shader* m_shader = nullptr;
    int m_pass = 0;
    std::vector<Vertex> m_vertices;
    std::vector<std::uint32_t> m_triangles;
    std::vector<std::byte> m_bytes; ///< interleaved, on their way to the GPU
    std::deque<VertexLayout> m_layouts;
    GlObject m_vertexBuffer{GlObject::Buffer};
    GlObject m_indexBuffer{GlObject::Buffer};
};

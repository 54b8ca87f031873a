#pragma once

#include "engine/objects/Clock.h"
#include "engine/rendering/gl/GlObject.h"
#include "engine/rendering/materials/Mesh.h"

/// Locations of the vertex attributes, the same in every program.
namespace VertexAttribute
{
enum : GLuint
{
    Position,
    Normal,
    Color,
    Uv0,
    Uv1,
    Uv2,
    Uv3,
    Tangent,
    Bones,
    Weights
};
}

/// Vertex buffer and index buffer of a mesh, uploaded again after each change.
class GlMesh : public GpuResource
{
public:
    static GlMesh& Of(const Mesh& mesh);
    /// Whether a view, given by a number of its own, showed the mesh in the last frame or in this one.
    static bool IsShown(const Mesh& mesh, int view);
    void MarkShown(int view);
    /// Tells the current vertex array how a mesh with these attributes stores them in the current vertex buffer.
    static void DescribeVertices(std::uint32_t attributes);

    GLuint vertexArray() const { return m_array.id(); }
    std::uint32_t attributes() const { return m_attributes; } ///< one bit for each location

    struct Part
    {
        GLsizei count;      ///< of indices
        std::size_t offset; ///< in bytes
    };
    const Part& part(int subMesh) const { return m_parts[subMesh]; }
    GLenum indexType() const { return m_indexType; }

private:
    GlMesh();
    void Upload(const Mesh& mesh);

    struct Shown
    {
        int view;
        std::int64_t frame; ///< the last one
    };

    int m_generation; ///< of the context
    std::vector<Shown> m_shown;
    GlObject m_array{GlObject::VertexArray};
    GlObject m_vertices{GlObject::Buffer};
    GlObject m_triangles{GlObject::Buffer};
    std::vector<Part> m_parts;
    GLenum m_indexType = GL_UNSIGNED_SHORT;
    std::uint32_t m_attributes = 0;
    std::uint32_t m_revision = ~0u;
};

#pragma once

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

    GLuint vertexArray() const { return m_array.id(); }

    struct Part
    {
        GLsizei count;      ///< of corners
        std::size_t offset; ///< in bytes
    };
    const Part& part(int subMesh) const { return m_parts[subMesh]; }
    GLenum indexType() const { return m_indexType; }

private:
    GlMesh();
    void Upload(const Mesh& mesh);

    int m_generation; ///< of the context
    GlObject m_array{GlObject::VertexArray};
    GlObject m_vertices{GlObject::Buffer};
    GlObject m_triangles{GlObject::Buffer};
    std::vector<Part> m_parts;
    GLenum m_indexType = GL_UNSIGNED_SHORT;
    std::uint32_t m_revision = ~0u;
};

#pragma once

#include "engine/rendering/gl/GlObject.h"
#include "engine/rendering/materials/Mesh.h"

/// Where each kind of data of a vertex goes in every program.
namespace VertexPlace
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

/// A mesh on the device, loaded anew whenever it has changed.
class GlMesh : public DeviceResource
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
    void Load(const Mesh& mesh);

    int m_generation; ///< of the context
    GlObject m_array{GlObject::VertexArray};
    GlObject m_vertices{GlObject::Buffer};
    GlObject m_triangles{GlObject::Buffer};
    std::vector<Part> m_parts;
    GLenum m_indexType = GL_UNSIGNED_SHORT;
    std::uint32_t m_revision = ~0u;
};

#include "engine/rendering/gl/GlBatch.h"

#include "engine/rendering/gl/GlDevice.h"
#include "engine/rendering/gl/GlMesh.h"

namespace
{
void Describe(GLuint place, GLint parts, std::size_t offset, GLenum type = GL_FLOAT)
{
    glEnableVertexAttribArray(place);
    glVertexAttribPointer(place, parts, type, type == GL_UNSIGNED_BYTE, sizeof(Vertex),
                          reinterpret_cast<const void*>(offset));
}
} // namespace

GlBatch::GlBatch()
{
    GlDevice::state().BindArray(m_array.id());
    glBindBuffer(GL_ARRAY_BUFFER, m_cornerBuffer.id());
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, m_triangleBuffer.id());
    Describe(VertexPlace::Position, 3, offsetof(Vertex, position));
    Describe(VertexPlace::Normal, 3, offsetof(Vertex, normal));
    Describe(VertexPlace::Color, 4, offsetof(Vertex, color), GL_UNSIGNED_BYTE);
    Describe(VertexPlace::Uv0, 4, offsetof(Vertex, uv0));
    Describe(VertexPlace::Uv1, 4, offsetof(Vertex, uv1));
    Describe(VertexPlace::Uv2, 4, offsetof(Vertex, uv2));
    Describe(VertexPlace::Uv3, 4, offsetof(Vertex, uv3));
    Describe(VertexPlace::Tangent, 4, offsetof(Vertex, tangent));
}

bool GlBatch::Takes(const Draw& draw, const Shader& shader, int pass) const
{
    return !empty() && draw.material == m_look.material && draw.texture == m_look.texture &&
           draw.block == m_look.block && &shader == m_shader && pass == m_pass && draw.mask == m_look.mask &&
           draw.layer == m_look.layer && !draw.clip == !m_look.clip &&
           (!draw.clip ||
            (draw.clip->rect == m_clip.rect && draw.clip->worldToCanvas == m_clip.worldToCanvas)) &&
           (draw.mask == MaskInteraction::None || draw.sortingOrder == m_look.sortingOrder);
}

void GlBatch::Start(const Draw& draw, const Shader& shader, int pass)
{
    m_look = draw;
    m_look.localToWorld = Matrix4(1);
    m_look.color = c_white;
    if (draw.clip)
    {
        m_clip = *draw.clip;
        m_look.clip = &m_clip;
    }
    m_shader = &shader;
    m_pass = pass;
}

void GlBatch::Add(const Draw& draw)
{
    auto first = static_cast<std::uint32_t>(m_corners.size());
    m_corners.insert(m_corners.end(), draw.vertices.begin(), draw.vertices.end());
    bool tinted = draw.color != c_white;
    glm::mat3 turn(draw.localToWorld);
    for (std::size_t i = first; i < m_corners.size(); ++i)
    {
        Vertex& corner = m_corners[i];
        corner.position = Vector3(draw.localToWorld * Vector4(corner.position, 1));
        corner.normal = turn * corner.normal;
        if (tinted)
        {
            Color color = corner.color.ToColor();
            corner.color = ToColor32({color.r * draw.color.r, color.g * draw.color.g, color.b * draw.color.b,
                                      color.a * draw.color.a});
        }
    }
    for (std::uint16_t corner : draw.triangles)
        m_triangles.push_back(first + corner);
}

GLsizei GlBatch::Load()
{
    GlDevice::state().BindArray(m_array.id());
    glBindBuffer(GL_ARRAY_BUFFER, m_cornerBuffer.id());
    glBufferData(GL_ARRAY_BUFFER, m_corners.size() * sizeof(Vertex), m_corners.data(), GL_STREAM_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, m_triangles.size() * sizeof(std::uint32_t), m_triangles.data(),
                 GL_STREAM_DRAW);
    auto count = static_cast<GLsizei>(m_triangles.size());
    m_corners.clear();
    m_triangles.clear();
    return count;
}

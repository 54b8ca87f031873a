/*
 * Collects shapes of the same look into one list of world-space vertices and triangles, which goes
 * to the GPU as a single draw. Takes tells whether a shape fits, Start fixes the look of a new
 * batch, Add appends a shape, and Upload packs only the attributes that the program reads. The
 * order of the attribute table decides the packed layout, both where it is described to OpenGL and
 * where the bytes are written.
 */
#include "engine/rendering/gl/GlBatch.h"

#include "engine/rendering/gl/GlDevice.h"
#include "engine/rendering/gl/GlMesh.h"

namespace
{
/// Vertex attributes that programs may read, with the size that the largest use needs.
struct Attribute
{
    GLuint location;
    GLint count;
    GLenum type;
    std::size_t offset, size;
};
constexpr Attribute c_attributes[] = {
    {VertexAttribute::Position, 3, GL_FLOAT, offsetof(Vertex, position), sizeof(Vector3)},
    {VertexAttribute::Normal, 3, GL_FLOAT, offsetof(Vertex, normal), sizeof(Vector3)},
    {VertexAttribute::Color, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, color), sizeof(Color32)},
    {VertexAttribute::Uv0, 2, GL_FLOAT, offsetof(Vertex, uv0), sizeof(Vector2)},
    {VertexAttribute::Uv1, 4, GL_FLOAT, offsetof(Vertex, uv1), sizeof(Vector4)},
    {VertexAttribute::Uv2, 2, GL_FLOAT, offsetof(Vertex, uv2), sizeof(Vector2)},
    {VertexAttribute::Uv3, 2, GL_FLOAT, offsetof(Vertex, uv3), sizeof(Vector2)},
    {VertexAttribute::Tangent, 4, GL_FLOAT, offsetof(Vertex, tangent), sizeof(Vector4)}};
} // namespace

GlBatch::VertexLayout& GlBatch::LayoutFor(std::uint32_t read)
{
    // There is one vertex array for each set of attributes. The deque keeps references to earlier
    // layouts valid as it grows.
    const auto known = std::ranges::find(m_layouts, read, &VertexLayout::read);
    if (known != m_layouts.end())
        return *known;
    VertexLayout& layout = m_layouts.emplace_back();
    layout.read = read;
    GlDevice::state().BindArray(layout.array.id());
    glBindBuffer(GL_ARRAY_BUFFER, m_vertexBuffer.id());
    // The vertex array records this binding, so Upload only needs to bind the array to reach the
    // index buffer.
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, m_indexBuffer.id());
    layout.size = DescribeVertices(read);
    return layout;
}

std::size_t GlBatch::DescribeVertices(std::uint32_t read)
{
    // The size of a vertex must be known before the first pointer is set, hence two passes.
    // Position, colour and Uv0 take 12 + 4 + 8 = 24 bytes, at offsets 0, 12 and 16.
    std::size_t size = 0, at = 0;
    for (const Attribute& attribute : c_attributes)
        if (read >> attribute.location & 1)
            size += attribute.size;
    for (const Attribute& attribute : c_attributes)
        if (read >> attribute.location & 1)
        {
            glEnableVertexAttribArray(attribute.location);
            // Only the byte colours are normalised: 255 reaches the program as 1.
            glVertexAttribPointer(attribute.location, attribute.count, attribute.type,
                                  attribute.type == GL_UNSIGNED_BYTE, static_cast<GLsizei>(size),
                                  reinterpret_cast<const void*>(at));
            at += attribute.size;
        }
    return size;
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
    // Add puts transform and tint into the vertices, so the shared look must carry neither, or
    // both would apply twice.
    m_look = draw;
    m_look.localToWorld = Matrix4(1);
    m_look.color = c_white;
    if (draw.clip)
    {
        // The look points to the batch's own copy, because the caller's clip may be gone when the
        // batch is drawn. Takes therefore compares clips by value.
        m_clip = *draw.clip;
        m_look.clip = &m_clip;
    }
    m_shader = &shader;
    m_pass = pass;
}

void GlBatch::Add(const Draw& draw)
{
    auto first = static_cast<std::uint32_t>(m_vertices.size());
    m_vertices.insert(m_vertices.end(), draw.vertices.begin(), draw.vertices.end());
    bool tinted = draw.color != c_white;
    glm::mat3 turn(draw.localToWorld);
    for (std::size_t i = first; i < m_vertices.size(); ++i)
    {
        Vertex& vertex = m_vertices[i];
        vertex.position = Vector3(draw.localToWorld * Vector4(vertex.position, 1));
        vertex.normal = turn * vertex.normal;
        if (tinted)
        {
            Color color = vertex.color.ToColor();
            vertex.color = ToColor32({color.r * draw.color.r, color.g * draw.color.g, color.b * draw.color.b,
                                      color.a * draw.color.a});
        }
    }
    // Indices of a shape count from its own first vertex: after 4 earlier vertices, the triangle
    // 0, 1, 2 becomes 4, 5, 6. The sums have 32 bits, as a batch can outgrow 16.
    for (std::uint16_t index : draw.triangles)
        m_triangles.push_back(first + index);
}

void GlBatch::Clear()
{
    m_vertices.clear();
    m_triangles.clear();
}

GlBatch::Uploaded GlBatch::Upload(std::uint32_t read)
{
    const VertexLayout& layout = LayoutFor(read);
    m_bytes.resize(m_vertices.size() * layout.size);
    std::size_t at = 0;
    for (const Attribute& attribute : c_attributes)
        if (read >> attribute.location & 1)
        {
            // Writes one attribute for all vertices, stepping by a whole vertex, before the next
            // attribute fills the gap behind it.
            std::byte* to = m_bytes.data() + at;
            for (const Vertex& vertex : m_vertices)
            {
                std::memcpy(to, reinterpret_cast<const std::byte*>(&vertex) + attribute.offset,
                            attribute.size);
                to += layout.size;
            }
            at += attribute.size;
        }
    // Comes before the index upload, which goes to the buffer recorded in the bound array.
    GlDevice::state().BindArray(layout.array.id());
    glBindBuffer(GL_ARRAY_BUFFER, m_vertexBuffer.id());
    glBufferData(GL_ARRAY_BUFFER, m_bytes.size(), m_bytes.data(), GL_STREAM_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, m_triangles.size() * sizeof(std::uint32_t), m_triangles.data(),
                 GL_STREAM_DRAW);
    const auto count = static_cast<GLsizei>(m_triangles.size());
    Clear();
    return {layout.array.id(), count};
}

#include "engine/rendering/gl/GlBatch.h"

#include "engine/rendering/gl/GlDevice.h"
#include "engine/rendering/gl/GlMesh.h"

namespace
{
/// What programs may read of a corner, and as much of it as any of them does.
struct Part
{
    GLuint place;
    GLint count;
    GLenum type;
    std::size_t offset, size;
};
constexpr Part c_parts[] = {
    {VertexPlace::Position, 3, GL_FLOAT, offsetof(Vertex, position), sizeof(Vector3)},
    {VertexPlace::Normal, 3, GL_FLOAT, offsetof(Vertex, normal), sizeof(Vector3)},
    {VertexPlace::Color, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, color), sizeof(Color32)},
    {VertexPlace::Uv0, 2, GL_FLOAT, offsetof(Vertex, uv0), sizeof(Vector2)},
    {VertexPlace::Uv1, 4, GL_FLOAT, offsetof(Vertex, uv1), sizeof(Vector4)},
    {VertexPlace::Uv2, 2, GL_FLOAT, offsetof(Vertex, uv2), sizeof(Vector2)},
    {VertexPlace::Uv3, 2, GL_FLOAT, offsetof(Vertex, uv3), sizeof(Vector2)},
    {VertexPlace::Tangent, 4, GL_FLOAT, offsetof(Vertex, tangent), sizeof(Vector4)}};
} // namespace

GlBatch::Form& GlBatch::FormFor(std::uint32_t read)
{
    const auto known = std::ranges::find(m_forms, read, &Form::read);
    if (known != m_forms.end())
        return *known;
    Form& form = m_forms.emplace_back();
    form.read = read;
    for (const Part& part : c_parts)
        if (read >> part.place & 1)
            form.size += part.size;
    GlDevice::state().BindArray(form.array.id());
    glBindBuffer(GL_ARRAY_BUFFER, m_cornerBuffer.id());
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, m_triangleBuffer.id());
    std::size_t at = 0;
    for (const Part& part : c_parts)
        if (read >> part.place & 1)
        {
            glEnableVertexAttribArray(part.place);
            glVertexAttribPointer(part.place, part.count, part.type, part.type == GL_UNSIGNED_BYTE,
                                  static_cast<GLsizei>(form.size), reinterpret_cast<const void*>(at));
            at += part.size;
        }
    return form;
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

void GlBatch::Clear()
{
    m_corners.clear();
    m_triangles.clear();
}

GlBatch::Loaded GlBatch::Load(std::uint32_t read)
{
    const Form& form = FormFor(read);
    m_bytes.resize(m_corners.size() * form.size);
    std::size_t at = 0;
    for (const Part& part : c_parts)
        if (read >> part.place & 1)
        {
            std::byte* to = m_bytes.data() + at;
            for (const Vertex& corner : m_corners)
            {
                std::memcpy(to, reinterpret_cast<const std::byte*>(&corner) + part.offset, part.size);
                to += form.size;
            }
            at += part.size;
        }
    GlDevice::state().BindArray(form.array.id());
    glBindBuffer(GL_ARRAY_BUFFER, m_cornerBuffer.id());
    glBufferData(GL_ARRAY_BUFFER, m_bytes.size(), m_bytes.data(), GL_STREAM_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, m_triangles.size() * sizeof(std::uint32_t), m_triangles.data(),
                 GL_STREAM_DRAW);
    const auto count = static_cast<GLsizei>(m_triangles.size());
    Clear();
    return {form.array.id(), count};
}

#include "engine/rendering/gl/GlMesh.h"

#include "engine/rendering/gl/GlDevice.h"

namespace
{
/// Puts lists side by side, vertex by vertex, in one run of bytes.
class Interleaving
{
public:
    explicit Interleaving(std::size_t vertices) : m_vertices(vertices) {}

    template <class T>
    void Add(GLuint place, const std::vector<T>& list, GLint parts, GLenum type, bool normalized = false)
    {
        if (list.size() != m_vertices || list.empty())
            return;
        m_channels.push_back({place, parts, type, normalized, m_stride, sizeof(T), list.data()});
        m_stride += sizeof(T);
    }

    std::vector<std::byte> Bytes() const
    {
        std::vector<std::byte> bytes(m_vertices * m_stride);
        for (const Channel& channel : m_channels)
            for (std::size_t i = 0; i < m_vertices; ++i)
                std::memcpy(&bytes[i * m_stride + channel.offset],
                            static_cast<const std::byte*>(channel.data) + i * channel.size, channel.size);
        return bytes;
    }

    /// Sets the vertex array up; gives the attributes that it has.
    std::uint32_t Describe() const
    {
        std::uint32_t attributes = 0;
        for (const Channel& channel : m_channels)
        {
            glEnableVertexAttribArray(channel.place);
            attributes |= 1u << channel.place;
            auto* offset = reinterpret_cast<const void*>(channel.offset);
            if (channel.place == VertexAttribute::Bones)
                glVertexAttribIPointer(channel.place, channel.parts, channel.type, m_stride, offset);
            else
                glVertexAttribPointer(channel.place, channel.parts, channel.type, channel.normalized,
                                      m_stride, offset);
        }
        return attributes;
    }

private:
    struct Channel
    {
        GLuint place;
        GLint parts;
        GLenum type;
        bool normalized;
        std::size_t offset, size;
        const void* data;
    };
    std::size_t m_vertices;
    std::size_t m_stride = 0;
    std::vector<Channel> m_channels;
};
} // namespace

GlMesh::GlMesh() : m_generation(GlObject::generation()) {}

GlMesh& GlMesh::Of(const Mesh& mesh)
{
    auto* known = static_cast<GlMesh*>(mesh.device.resource.get());
    if (!known || known->m_generation != GlObject::generation())
    {
        known = new GlMesh();
        mesh.device.resource.reset(known);
    }
    if (known->m_revision != mesh.revision())
        known->Upload(mesh);
    return *known;
}

void GlMesh::Upload(const Mesh& mesh)
{
    m_revision = mesh.revision();
    std::size_t count = mesh.vertices().size();
    std::vector<Color32> colors;
    for (Color color : mesh.colors())
        colors.push_back(ToColor32(color));
    std::vector<std::array<std::uint8_t, 4>> bones;
    std::vector<Vector4> weights;
    for (const BoneWeight& weight : mesh.boneWeights())
    {
        auto& four = bones.emplace_back();
        for (int i = 0; i < 4; ++i)
            four[i] = static_cast<std::uint8_t>(std::min<int>(weight.bones[i], 255));
        weights.push_back(weight.weights);
    }

    Interleaving data(count);
    data.Add(VertexAttribute::Position, mesh.vertices(), 3, GL_FLOAT);
    data.Add(VertexAttribute::Normal, mesh.normals(), 3, GL_FLOAT);
    data.Add(VertexAttribute::Color, colors, 4, GL_UNSIGNED_BYTE, true);
    data.Add(VertexAttribute::Uv0, mesh.uv(), 2, GL_FLOAT);
    data.Add(VertexAttribute::Uv1, mesh.uv2(), 2, GL_FLOAT);
    data.Add(VertexAttribute::Bones, bones, 4, GL_UNSIGNED_BYTE);
    data.Add(VertexAttribute::Weights, weights, 4, GL_FLOAT);

    GlDevice::state().BindArray(m_array.id());
    glBindBuffer(GL_ARRAY_BUFFER, m_vertices.id());
    std::vector<std::byte> bytes = data.Bytes();
    glBufferData(GL_ARRAY_BUFFER, bytes.size(), bytes.data(), GL_STATIC_DRAW);
    for (GLuint place = VertexAttribute::Position; place <= VertexAttribute::Weights; ++place)
        glDisableVertexAttribArray(place);
    m_attributes = data.Describe();

    bool small = count <= 0x10000;
    m_indexType = small ? GL_UNSIGNED_SHORT : GL_UNSIGNED_INT;
    std::size_t size = small ? 2 : 4;
    std::vector<std::byte> triangles;
    m_parts.clear();
    for (int i = 0; i < mesh.subMeshCount(); ++i)
    {
        const std::vector<std::uint32_t>& corners = mesh.GetTriangles(i);
        m_parts.push_back({static_cast<GLsizei>(corners.size()), triangles.size()});
        for (std::uint32_t corner : corners)
        {
            auto* first = reinterpret_cast<const std::byte*>(&corner); // little-endian
            triangles.insert(triangles.end(), first, first + size);
        }
    }
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, m_triangles.id());
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, triangles.size(), triangles.data(), GL_STATIC_DRAW);
}

/*
 * Turns a mesh's separate lists into one interleaved vertex buffer and one index buffer, both tied
 * to a vertex array. `Of` is the way in: it keeps the result in the mesh's own resource slot,
 * makes a new one for a new context, and uploads again when the mesh's revision has changed. A bit
 * mask of attributes is all that describes the layout, so `Interleaving`, which packs the bytes,
 * and `DescribeVertices`, which tells OpenGL where they lie, must agree on order and sizes.
 */
#include "engine/rendering/gl/GlMesh.h"

#include "engine/rendering/gl/GlDevice.h"

namespace
{
/// How meshes store an attribute.
struct Attribute
{
    GLuint location;
    GLint count;
    GLenum type;
    std::size_t size;
};
// Entries stand in the order of their locations, with the sizes of the element types that `Upload`
// adds. A swap or another size would shift the offsets of all attributes after it.
constexpr Attribute c_attributes[] = {
    {VertexAttribute::Position, 3, GL_FLOAT, sizeof(Vector3)},
    {VertexAttribute::Normal, 3, GL_FLOAT, sizeof(Vector3)},
    {VertexAttribute::Color, 4, GL_UNSIGNED_BYTE, sizeof(Color32)},
    {VertexAttribute::Uv0, 2, GL_FLOAT, sizeof(Vector2)},
    {VertexAttribute::Uv1, 2, GL_FLOAT, sizeof(Vector2)},
    {VertexAttribute::Bones, 4, GL_UNSIGNED_BYTE, sizeof(std::array<std::uint8_t, 4>)},
    {VertexAttribute::Weights, 4, GL_FLOAT, sizeof(Vector4)}};

/// Puts lists side by side, vertex by vertex, in one run of bytes. Add them in the order of their locations.
class Interleaving
{
public:
    explicit Interleaving(std::size_t vertices) : m_vertices(vertices) {}

    template <class T>
    void Add(GLuint location, const std::vector<T>& list)
    {
        // A list without exactly one entry per vertex is left out and its bit stays clear, as
        // `Bytes` reads one entry for each vertex.
        if (list.size() != m_vertices || list.empty())
            return;
        m_attributes |= 1u << location;
        // Only the pointer is kept, so the list must stay alive and unchanged until `Bytes` has
        // run.
        m_channels.push_back({m_stride, sizeof(T), list.data()});
        m_stride += sizeof(T);
    }

    std::uint32_t attributes() const { return m_attributes; }

    std::vector<std::byte> Bytes() const
    {
        std::vector<std::byte> bytes(m_vertices * m_stride);
        for (const Channel& channel : m_channels)
            for (std::size_t i = 0; i < m_vertices; ++i)
                std::memcpy(&bytes[i * m_stride + channel.offset],
                            static_cast<const std::byte*>(channel.data) + i * channel.size, channel.size);
        return bytes;
    }

private:
    struct Channel
    {
        std::size_t offset, size;
        const void* data;
    };
    std::size_t m_vertices;
    std::size_t m_stride = 0;
    std::uint32_t m_attributes = 0;
    std::vector<Channel> m_channels;
};
} // namespace

bool GlMesh::IsShown(const Mesh& mesh, int view)
{
    const auto* known = static_cast<const GlMesh*>(mesh.device.resource.get());
    // Marked in frame 9, a mesh counts as shown in frames 9 and 10, but not in 11.
    return known && std::ranges::any_of(known->m_shown, [&](const Shown& one)
                                        { return one.view == view && one.frame + 1 >= Clock::frameCount(); });
}

void GlMesh::MarkShown(int view)
{
    const std::int64_t now = Clock::frameCount();
    // Views that have ended leave their place to others.
    auto at = std::ranges::find_if(m_shown,
                                   [&](const Shown& one) { return one.view == view || one.frame + 1 < now; });
    if (at == m_shown.end())
        at = m_shown.emplace(at);
    *at = {view, now};
}

void GlMesh::DescribeVertices(std::uint32_t attributes)
{
    std::size_t stride = 0, at = 0;
    for (const Attribute& attribute : c_attributes)
        stride += attributes >> attribute.location & 1 ? attribute.size : 0;
    for (const auto& [location, count, type, size] : c_attributes)
    {
        if (!(attributes >> location & 1))
        {
            // The vertex array remembers what an earlier upload enabled, so an attribute that the
            // mesh has lost must be switched off.
            glDisableVertexAttribArray(location);
            continue;
        }
        glEnableVertexAttribArray(location);
        auto* offset = reinterpret_cast<const void*>(at);
        // Bone indices reach the shader as integers. Colors are bytes too, but normalized, so that
        // 255 becomes 1.
        if (location == VertexAttribute::Bones)
            glVertexAttribIPointer(location, count, type, static_cast<GLsizei>(stride), offset);
        else
            glVertexAttribPointer(location, count, type, type == GL_UNSIGNED_BYTE,
                                  static_cast<GLsizei>(stride), offset);
        // With positions and normals of 12 bytes and one uv of 8, the offsets are 0, 12 and 24,
        // and the stride is 32.
        at += size;
    }
}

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
        // An index above a byte's range is clamped, so 300 becomes 255 instead of wrapping to 44.
        for (int i = 0; i < 4; ++i)
            four[i] = static_cast<std::uint8_t>(std::min<int>(weight.bones[i], 255));
        weights.push_back(weight.weights);
    }

    Interleaving data(count);
    data.Add(VertexAttribute::Position, mesh.vertices());
    data.Add(VertexAttribute::Normal, mesh.normals());
    data.Add(VertexAttribute::Color, colors);
    data.Add(VertexAttribute::Uv0, mesh.uv());
    data.Add(VertexAttribute::Uv1, mesh.uv2());
    data.Add(VertexAttribute::Bones, bones);
    data.Add(VertexAttribute::Weights, weights);

    // The array must be bound first: it records the attribute pointers, each with the vertex
    // buffer bound at that moment, and further down the binding of the index buffer.
    GlDevice::state().BindArray(m_array.id());
    glBindBuffer(GL_ARRAY_BUFFER, m_vertices.id());
    std::vector<std::byte> bytes = data.Bytes();
    glBufferData(GL_ARRAY_BUFFER, bytes.size(), bytes.data(), GL_STATIC_DRAW);
    m_attributes = data.attributes();
    DescribeVertices(m_attributes);

    // With 65536 vertices the highest index is 65535, which still fits 16 bits.
    bool small = count <= 0x10000;
    m_indexType = small ? GL_UNSIGNED_SHORT : GL_UNSIGNED_INT;
    std::size_t size = small ? 2 : 4;
    std::vector<std::byte> triangles;
    m_parts.clear();
    for (int i = 0; i < mesh.subMeshCount(); ++i)
    {
        const std::vector<std::uint32_t>& corners = mesh.GetTriangles(i);
        // The offset is taken before the part's own indices are added: with 16-bit indices, parts
        // of 6 and 3 start at bytes 0 and 12.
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

/*
 * Holds the vertex lists, submeshes and bounds of a mesh and keeps the triangles within the
 * vertices. Setters take over a list and raise the revision, by which the device notices the
 * change. Since triangles are checked against the current vertices, vertices have to be set first.
 * Reading fills the fields directly, so OnAfterRead sends them through the same checks afterwards.
 */
#include "engine/rendering/materials/Mesh.h"

#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

REGISTER(BoneWeight)
{
    c.Field<&BoneWeight::bones>("bones");
    c.Field<&BoneWeight::weights>("weights");
}

REGISTER(SubMesh)
{
    c.Field<&SubMesh::triangles>("triangles");
}

/// Scripts get copies: lists that they change in place would no longer fit to each other.
template <auto list, class... A>
static auto CopyOf(Mesh& mesh, A... arguments)
{
    // The return type auto drops the reference that the getter returns, and this makes the copy.
    return (mesh.*list)(arguments...);
}

REGISTER(Mesh, Asset)
{
    c.Field<&Mesh::m_vertices>("vertices", Marks::Content);
    c.Field<&Mesh::m_normals>("normals", Marks::Content);
    c.Field<&Mesh::m_tangents>("tangents", Marks::Content);
    c.Field<&Mesh::m_colors>("colors", Marks::Content);
    c.Field<&Mesh::m_uv>("uv", Marks::Content);
    c.Field<&Mesh::m_uv2>("uv2", Marks::Content);
    c.Field<&Mesh::m_subMeshes>("subMeshes", Marks::Content);
    c.Field<&Mesh::m_boneWeights>("boneWeights", Marks::Content);
    c.Field<&Mesh::m_bindPoses>("bindPoses", Marks::Content);

    c.Property<&CopyOf<&Mesh::vertices>, &Mesh::setVertices>("vertices");
    c.Property<&CopyOf<&Mesh::normals>, &Mesh::setNormals>("normals");
    c.Property<&CopyOf<&Mesh::tangents>, &Mesh::setTangents>("tangents");
    c.Property<&CopyOf<&Mesh::colors>, &Mesh::setColors>("colors");
    c.Property<&CopyOf<&Mesh::uv>, &Mesh::setUv>("uv");
    c.Property<&CopyOf<&Mesh::uv2>, &Mesh::setUv2>("uv2");
    c.Property<&Mesh::triangles, &Mesh::setTriangles>("triangles");
    c.Property<&Mesh::subMeshCount, &Mesh::setSubMeshCount>("subMeshCount");
    c.Property<&Mesh::bounds, &Mesh::setBounds>("bounds");
    c.Operation<&CopyOf<&Mesh::GetTriangles, int>>("GetTriangles");
    c.Operation<&Mesh::SetTriangles>("SetTriangles");
    c.Operation<&Mesh::RecalculateBounds>("RecalculateBounds");
    c.Operation<&Mesh::RecalculateNormals>("RecalculateNormals");
    c.Operation<&Mesh::Clear>("Clear");
    c.Operation<&Mesh::Copy>("Copy");
}

// Bounds stay as they were; RecalculateBounds or the next SetTriangles adapts them.
void Mesh::setVertices(std::vector<Vector3> vertices)
{
    // Has to be compared before the move replaces the old list. Only a shorter list can leave
    // corners without a vertex.
    bool fewer = vertices.size() < m_vertices.size();
    m_vertices = std::move(vertices);
    ++m_revision;
    if (!fewer)
        return;
    for (SubMesh& part : m_subMeshes)
    {
        // Moves the remaining triangles to the front in place; kept never overtakes i, so nothing
        // unread is overwritten. With 3 vertices left of 4, (0, 1, 2) stays, (2, 3, 0) goes, and
        // the list ends at length 3.
        std::size_t kept = 0;
        for (std::size_t i = 0; i < part.triangles.size(); i += 3)
            if (std::all_of(&part.triangles[i], &part.triangles[i] + 3,
                            [&](std::uint32_t corner) { return corner < m_vertices.size(); }))
            {
                std::copy_n(&part.triangles[i], 3, &part.triangles[kept]);
                kept += 3;
            }
        part.triangles.resize(kept);
    }
}

void Mesh::setNormals(std::vector<Vector3> normals)
{
    m_normals = std::move(normals);
    ++m_revision;
}

void Mesh::setTangents(std::vector<Vector4> tangents)
{
    m_tangents = std::move(tangents);
    ++m_revision;
}

void Mesh::setColors(std::vector<Color> colors)
{
    m_colors = std::move(colors);
    ++m_revision;
}

void Mesh::setUv(std::vector<Vector2> uv)
{
    m_uv = std::move(uv);
    ++m_revision;
}

void Mesh::setUv2(std::vector<Vector2> uv)
{
    m_uv2 = std::move(uv);
    ++m_revision;
}

/// Rounded shares would pull a corner towards the world's origin, and the farther away the body stands the more.
static void MakeWhole(std::vector<BoneWeight>& weights)
{
    // Weights of (2, 1, 1, 0) become (0.5, 0.25, 0.25, 0). A sum of 0 is left alone, as it cannot
    // be divided by.
    for (BoneWeight& one : weights)
        if (const float sum = one.weights.x + one.weights.y + one.weights.z + one.weights.w; sum > 0)
            one.weights /= sum;
}

void Mesh::setBoneWeights(std::vector<BoneWeight> weights)
{
    m_boneWeights = std::move(weights);
    MakeWhole(m_boneWeights);
    ++m_revision;
}

void Mesh::setBindPoses(std::vector<Matrix4> poses)
{
    m_bindPoses = std::move(poses);
    ++m_revision;
}

std::vector<std::uint32_t> Mesh::triangles() const
{
    // Corners need no offset, since all submeshes index the same vertices.
    std::vector<std::uint32_t> all;
    for (const SubMesh& part : m_subMeshes)
        all.insert(all.end(), part.triangles.begin(), part.triangles.end());
    return all;
}

void Mesh::setTriangles(std::vector<std::uint32_t> triangles)
{
    // Keeps or creates the submesh 0 that the next line fills, and drops all others.
    m_subMeshes.resize(1);
    SetTriangles(std::move(triangles), 0);
}

void Mesh::setSubMeshCount(int count)
{
    constexpr int c_max = 1 << 16; // scripts may ask for any number
    // Counts of 0 or less give 1. Submeshes beyond the count lose their triangles, and added ones
    // begin empty.
    m_subMeshes.resize(std::clamp(count, 1, c_max));
    ++m_revision;
}

const std::vector<std::uint32_t>& Mesh::GetTriangles(int subMesh) const
{
    // Throws for a wrong index, also for a negative one, which turns into a huge unsigned number.
    return m_subMeshes.at(subMesh).triangles;
}

// All checks come before the assignment, so a list that is refused leaves the old triangles in
// place.
void Mesh::SetTriangles(std::vector<std::uint32_t> triangles, int subMesh)
{
    // The device would read beyond the vertices.
    for (std::uint32_t corner : triangles)
        if (corner >= m_vertices.size())
            throw std::out_of_range("A triangle of the mesh \"" + name() + "\" has the corner " +
                                    std::to_string(corner) + " of " + std::to_string(m_vertices.size()));
    if (triangles.size() % 3)
        throw std::invalid_argument("The mesh \"" + name() + "\" ends in the middle of a triangle");
    m_subMeshes.at(subMesh).triangles = std::move(triangles);
    ++m_revision;
    // Covers all vertices, even those that no triangle uses, and replaces bounds set by hand.
    RecalculateBounds();
}

void Mesh::RecalculateBounds()
{
    if (m_vertices.empty())
    {
        m_bounds = {};
        return;
    }
    // Starts from a real vertex. Starting from zero would include the origin: a mesh from x = 5 to
    // 7 would reach from 0 to 7.
    Vector3 low = m_vertices[0], high = low;
    for (Vector3 vertex : m_vertices)
    {
        low = glm::min(low, vertex);
        high = glm::max(high, vertex);
    }
    m_bounds = Bounds::FromMinMax(low, high);
}

void Mesh::RecalculateNormals()
{
    // Each vertex sums up the normals of its triangles, so shared vertices get a smooth normal in
    // which large triangles weigh more. Vertices that are doubled along an edge keep it hard.
    std::vector<Vector3> normals(m_vertices.size(), Vector3(0));
    for (const SubMesh& part : m_subMeshes)
        for (std::size_t i = 0; i + 2 < part.triangles.size(); i += 3)
        {
            const std::uint32_t* corners = &part.triangles[i];
            Vector3 a = m_vertices[corners[0]], b = m_vertices[corners[1]], c = m_vertices[corners[2]];
            Vector3 normal = glm::cross(b - a, c - a); // as long as the triangle is large
            for (int k = 0; k < 3; ++k)
                normals[corners[k]] += normal;
        }
    for (Vector3& normal : normals)
        normal = Normalized(normal);
    setNormals(std::move(normals));
}

void Mesh::Clear()
{
    // The assignment below would set the count back to 0, and the device could take the empty mesh
    // for a state it already has. A revision of 7 therefore goes on to 8.
    std::uint32_t revision = m_revision;
    std::string name = this->name();
    *this = Mesh();
    setName(std::move(name));
    m_revision = revision + 1;
}

Ref<Mesh> Mesh::Copy() const
{
    Ref<Mesh> copy = New<Mesh>(*this);
    // The copy counts its own changes from the beginning.
    copy->m_revision = 0;
    return copy;
}

void Mesh::OnAfterRead()
{
    if (m_vertices.empty())
        Log::Warning("The mesh \"" + name() + "\" has no vertices, so it shows nothing");
    // Reading bypasses setBoneWeights, so the weights are made whole here.
    MakeWhole(m_boneWeights);
    setSubMeshCount(subMeshCount()); // at least one
    // Hands each list to SetTriangles and gets it back checked; a wrong corner throws. This also
    // calculates the bounds, which are not part of the content.
    for (int i = 0; i < subMeshCount(); ++i)
        SetTriangles(std::move(m_subMeshes[i].triangles), i);
    // Has to follow the check of the triangles, because RecalculateNormals uses their corners as
    // indices without testing them. Normals from the content are kept.
    if (m_normals.empty())
        RecalculateNormals();
}

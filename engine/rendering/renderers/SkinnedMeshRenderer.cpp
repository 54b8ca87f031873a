/*
 * Poses a mesh by its bones, for drawing and for baking into a plain mesh. FillBoneMatrices joins
 * each bone's place in the world with its bind pose. AddDraws passes the renderer itself along as
 * the skin of the draw, while BakeMesh applies the same matrices to vertices and normals on the
 * CPU. Without a mesh nothing is drawn, and baking empties its target.
 */
#include "engine/rendering/renderers/SkinnedMeshRenderer.h"

#include "engine/objects/Register.h"

#include <glm/gtc/matrix_transform.hpp>

REGISTER(SkinnedMeshRenderer, Renderer)
{
    c.Field<&SkinnedMeshRenderer::m_mesh>("mesh", Marks::Content);
    c.Field<&SkinnedMeshRenderer::bones>("bones");
    c.Field<&SkinnedMeshRenderer::rootBone>("rootBone");
    c.Field<&SkinnedMeshRenderer::localBounds>("localBounds");
    c.Field<&SkinnedMeshRenderer::updateWhenOffscreen>("updateWhenOffscreen");
    c.Property<&SkinnedMeshRenderer::sharedMesh, &SkinnedMeshRenderer::setSharedMesh>("sharedMesh");
    c.Operation<&SkinnedMeshRenderer::BakeMesh>("BakeMesh");
}

Bounds SkinnedMeshRenderer::bounds() const
{
    if (!m_mesh)
        return Renderer::bounds();
    const Transform* around = rootBone ? rootBone.get() : transform();
    if (localBounds != Bounds())
        return Transformed(localBounds, around->localToWorld());
    // The mesh's own lie in its space, from which the root bone's bind pose leads into the bone's.
    auto root = static_cast<std::size_t>(std::find(bones.begin(), bones.end(), around) - bones.begin());
    // When the root bone is not in the list, `root` equals bones.size() and fails this test. The
    // mesh's bounds then count as lying in the space of the root bone, or of the object.
    if (root < std::min(bones.size(), m_mesh->bindPoses().size()))
        return Transformed(m_mesh->bounds(), around->localToWorld() * m_mesh->bindPoses()[root]);
    return Transformed(m_mesh->bounds(), around->localToWorld());
}

void SkinnedMeshRenderer::AddDraws(const View& view, DrawList& list)
{
    if (!m_mesh)
        return;
    Draw draw = Prepare(view);
    draw.skin = this;
    AddMesh(draw, *m_mesh, list);
}

void SkinnedMeshRenderer::FillBoneMatrices(std::vector<Matrix4>& matrices) const
{
    // A mesh without bones moves with the object.
    const std::vector<Matrix4>& poses = m_mesh->bindPoses();
    const Transform* root = rootBone ? rootBone.get() : transform();
    matrices.resize(std::max<std::size_t>(poses.size(), 1));
    // Stays only if the mesh has no bind poses; otherwise the loop overwrites it.
    matrices[0] = transform()->localToWorld();
    for (std::size_t i = 0; i < poses.size(); ++i)
    {
        const Transform* bone = i < bones.size() && bones[i] ? bones[i].get() : root;
        matrices[i] = bone->localToWorld() * poses[i];
    }
}

void SkinnedMeshRenderer::BakeMesh(Mesh& into) const
{
    if (!m_mesh)
        return into.Clear();
    std::vector<Matrix4> matrices;
    FillBoneMatrices(matrices);
    // Takes away position and rotation but not scale, which therefore ends up in the vertices: an
    // object at scale 2 bakes to twice the size.
    Matrix4 toObject =
        glm::translate(glm::mat4_cast(glm::inverse(transform()->rotation())), -transform()->position());
    for (Matrix4& matrix : matrices)
        matrix = toObject * matrix;

    const std::vector<BoneWeight>& weights = m_mesh->boneWeights();
    std::vector<Vector3> vertices = m_mesh->vertices(), normals = m_mesh->normals();
    for (std::size_t i = 0; i < vertices.size(); ++i)
    {
        Matrix4 moved = matrices[0];
        if (i < weights.size())
        {
            // The weights blend matrices: 0.75 of a bone shifted by 4 and 0.25 of one at rest
            // shift the vertex by 3. Indices beyond the matrices are skipped, and the remaining
            // weights are not scaled up.
            moved = Matrix4(0);
            for (int k = 0; k < 4; ++k)
                if (weights[i].bones[k] < matrices.size())
                    moved += matrices[weights[i].bones[k]] * weights[i].weights[k];
        }
        vertices[i] = Vector3(moved * Vector4(vertices[i], 1));
        if (i < normals.size())
            normals[i] = Normalized(glm::mat3(moved) * normals[i]);
    }
    std::string name = into.name();
    std::uint32_t revision = into.m_revision; // goes on counting, or the device would keep an earlier pose
    // Brings along what posing leaves alone. Bone weights and bind poses are cleared below, since
    // the vertices already hold the pose.
    into = *m_mesh;
    into.m_revision = revision;
    into.setName(std::move(name));
    into.setBoneWeights({});
    into.setBindPoses({});
    into.setVertices(std::move(vertices));
    into.setNormals(std::move(normals));
    into.RecalculateBounds();
}

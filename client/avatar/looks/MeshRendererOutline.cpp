/*
 * Builds a child object that draws a mesh a second time with an outline shader. `Find` looks up
 * the mesh and resets the error; `GenOutlineObject` makes the object, a smoothed copy of the mesh
 * if wanted, and the material, or notes why it could not. `Update` and the setters all go through
 * it, so the outline is made on first need, and a noted error stops further tries until `Find`
 * runs or a build is forced. `Clear` stops the averaging routine, drops the copy and destroys the
 * object.
 */
#include "client/avatar/looks/MeshRendererOutline.h"

#include "client/assets/XShader.h"
#include "engine/objects/Register.h"

#include <map>

using Outline = MeshRendererOutline;

REGISTER_ENUM(Outline::ErrerFlag)
{
    c.Value("None", Outline::ErrerFlag::None);
    c.Value("FindNotMeshFilter", Outline::ErrerFlag::FindNotMeshFilter);
    c.Value("FindNotShader", Outline::ErrerFlag::FindNotShader);
    c.Value("FailToGenMaterial", Outline::ErrerFlag::FailToGenMaterial);
}

REGISTER_ENUM(Outline::ToggleFlag)
{
    c.Value("Off", Outline::ToggleFlag::Off);
    c.Value("On", Outline::ToggleFlag::On);
}

REGISTER_ENUM(Outline::Cull)
{
    c.Value("Off", Outline::Cull::Off);
    c.Value("Front", Outline::Cull::Front);
    c.Value("Back", Outline::Cull::Back);
}

REGISTER(MeshRendererOutline, Component)
{
    c.Field<&Outline::isOn>("isOn");
    c.Field<&Outline::shaderName>("shaderName");
    c.Field<&Outline::alphaTestOn>("alphaTestOn");
    c.Field<&Outline::ZWrite>("ZWrite");
    c.Field<&Outline::CullMode>("CullMode");
    c.Field<&Outline::OffsetFactor>("OffsetFactor");
    c.Field<&Outline::OffsetUnits>("OffsetUnits");
    c.Field<&Outline::averageNormal>("averageNormal");
    c.Field<&Outline::asyncAverageNormal>("asyncAverageNormal");
    c.Field<&Outline::renderQueueOffset>("renderQueueOffset");
    c.Field<&Outline::m_OutlineColor>("m_OutlineColor", Marks::Content);
    c.Field<&Outline::m_OutlineSize>("m_OutlineSize", Marks::Content);
    c.Field<&Outline::m_AlphaThreshold>("m_AlphaThreshold", Marks::Content);
    c.Property<&Outline::outlineColor, &Outline::setOutlineColor>("outlineColor");
    c.Property<&Outline::outlineSize, &Outline::setOutlineSize>("outlineSize");
    c.Property<&Outline::alphaThreshold, &Outline::setAlphaThreshold>("alphaThreshold");
    c.Property<&Outline::errerFlag>("errerFlag");
    c.Property<&Outline::outlineObject>("outlineObject");
    c.Operation<&Outline::GenOutlineObject>("GenOutlineObject");
    c.Operation<&Outline::IsValid>("IsValid");
    c.Operation<&Outline::Clear>("Clear");
    c.Operation<&Outline::AverageNormal>("AverageNormal");
    c.Field<&Outline::meshFilter>("meshFilter", Marks::Read);
    c.Field<&Outline::meshRenderer>("meshRenderer", Marks::Read);
    c.Field<&Outline::material>("material", Marks::Read);
    c.Field<&Outline::mesh>("mesh", Marks::Read);
}

void Outline::Find()
{
    Clear(); // it has a shape too
    m_ErrorFlag = ErrerFlag::None;
    meshFilter = sceneObject()->GetComponentInChildren<MeshFilter>();
    if (meshFilter)
        meshRenderer = meshFilter->GetComponent<MeshRenderer>();
    else
        m_ErrorFlag = ErrerFlag::FindNotMeshFilter;
}

void Outline::Update()
{
    // Building is left to the call in the second branch, which costs little once the outline
    // exists. When the shader is not found a half-made object remains, and the last branch removes
    // it.
    if (!meshFilter)
        Clear();
    else if (GenOutlineObject(false))
        m_OutlineObject->SetActive(isOn);
    else if (m_OutlineObject)
        DestroyNow(m_OutlineObject);
}

void Outline::setOutlineColor(Color color)
{
    // Stored first: if the call below has to build the outline, the new material takes its colour
    // from this field. The other setters keep the same order.
    m_OutlineColor = color;
    if (GenOutlineObject(false))
        material->SetColor("_Color", color);
}

void Outline::setOutlineSize(float size)
{
    m_OutlineSize = size;
    if (GenOutlineObject(false))
        material->SetFloat("_VertexOffsetAlongNormal", size);
}

void Outline::setAlphaThreshold(float threshold)
{
    m_AlphaThreshold = threshold;
    // Without the alpha test a new threshold only reaches the material at the next build.
    if (GenOutlineObject(false) && alphaTestOn)
        material->SetFloat("_AlphaThreshold", threshold);
}

bool Outline::Fail(ErrerFlag reason)
{
    m_ErrorFlag = reason;
    return false;
}

bool Outline::GenOutlineObject(bool regeneral)
{
    // Keeps a failed build from being repeated every frame. A forced call goes past both this and
    // the check for an existing outline.
    if (m_ErrorFlag != ErrerFlag::None && !regeneral)
        return false;
    if (!meshFilter)
        return Fail(ErrerFlag::FindNotMeshFilter);
    if (m_OutlineObject && !regeneral)
        return true;
    Clear();

    SceneObject* object = SceneObject::Make("Outline_" + name(), transform());
    m_OutlineObject = object;
    object->setLayer(sceneObject()->layer());
    object->tag = tag();
    // Where the shape is and how large, seen from here.
    const Transform& source = *meshFilter->transform();
    // Measures one axis of the mesh's object in the space of this one, which is the parent of the
    // outline. If the mesh sits on this very object with scale 3, the axis grows to 3 and shrinks
    // back to 1; on a child with scale 2 it gives 2.
    const auto size = [&](Vector3 axis)
    { return glm::length(transform()->InverseTransformVector(source.TransformVector(axis))); };
    object->transform()->SetLocal(transform()->InverseTransformPoint(source.position()),
                                  glm::inverse(transform()->rotation()) * source.rotation(),
                                  {size(c_right), size(c_up), size(c_forward)});

    auto* filter = object->AddComponent<MeshFilter>();
    filter->setSharedMesh(meshFilter->sharedMesh());
    if (averageNormal && meshFilter->sharedMesh())
    {
        // The normals are changed on a copy, because the shared mesh may be drawn by others.
        mesh = meshFilter->sharedMesh()->Copy();
        filter->setSharedMesh(mesh);
        // The routine is started only on an active component; otherwise the work is done at once.
        if (asyncAverageNormal && isActiveAndEnabled())
            m_Averaging = StartRoutine(AverageNormal());
        else
            AverageNormals();
    }
    auto* renderer = object->AddComponent<MeshRenderer>();

    // The game's own shaders come first, the engine's search by name second.
    Shader* shader = XShader::GetShader(shaderName);
    if (!shader)
        shader = Shader::Find(shaderName);
    if (!shader)
        return Fail(ErrerFlag::FindNotShader);
    material = New<Material>(shader);
    const Material* shown = meshRenderer ? meshRenderer->sharedMaterial() : nullptr;
    // The picture is read once, so another material on the renderer shows only after a new build.
    // Without the alpha test, or without a material, the slot is set to null.
    material->SetTexture("_MainTex", alphaTestOn && shown ? shown->mainTexture() : nullptr);
    material->SetFloat("_AlphaThreshold", m_AlphaThreshold);
    material->SetColor("_Color", m_OutlineColor);
    material->SetInt("ZWrite", static_cast<int>(ZWrite));
    // The numbers of the enums go to the shader as they are, so they must not be renumbered.
    material->SetInt("_Cull", static_cast<int>(CullMode));
    material->SetFloat("_OffsetFactor", OffsetFactor);
    material->SetFloat("_OffsetUnits", OffsetUnits);
    material->SetFloat("_VertexOffsetAlongNormal", m_OutlineSize);
    material->setRenderQueue(2000 + renderQueueOffset);
    renderer->setSharedMaterials({material});
    // After a forced build an old error may still stand, and it would make the next unforced call
    // fail.
    m_ErrorFlag = ErrerFlag::None;
    return true;
}

void Outline::Clear()
{
    // The routine works on the copy of the mesh, so it is stopped before the copy is dropped.
    if (const Ref<Routine> averaging = std::exchange(m_Averaging, nullptr))
        averaging->Stop();
    mesh = nullptr;
    if (m_OutlineObject)
        DestroyNow(m_OutlineObject);
}

Ref<Routine> Outline::AverageNormal()
{
    // All the averaging happens in one step; the wait after it is what makes this a coroutine.
    AverageNormals();
    co_await NextFrame();
}

void Outline::AverageNormals()
{
    // Corners closer than this are one place.
    constexpr float c_cell = 1e-5f;
    // Without a copy, or with a mesh that lacks a normal for each vertex, there is nothing to
    // average.
    if (!mesh || mesh->normals().size() != mesh->vertices().size())
        return;
    struct Before
    {
        // The map needs an order and glm vectors have none, so x decides first, then y, then z.
        bool operator()(const glm::i64vec3& a, const glm::i64vec3& b) const
        {
            return std::tie(a.x, a.y, a.z) < std::tie(b.x, b.y, b.z);
        }
    };
    std::map<glm::i64vec3, std::vector<std::size_t>, Before> corners;
    const std::vector<Vector3>& places = mesh->vertices();
    // Corners are grouped by the grid cell they round to: 0.123456 and 0.123461 become 12345.6 and
    // 12346.1, both 12346. The keys have 64 bits because 32 would overflow at about 21474 units
    // from the origin.
    for (std::size_t i = 0; i < places.size(); ++i)
        corners[glm::i64vec3(glm::round(glm::dvec3(places[i]) / double(c_cell)))].push_back(i);

    std::vector<Vector3> normals = mesh->normals();
    for (const auto& [place, twins] : corners)
    {
        Vector3 sum(0);
        // Each vertex counts once, whatever the size of its faces. At a cube's corner (1,0,0),
        // (0,1,0) and (0,0,1) add up to (1,1,1), and all three get about 0.577 on each axis. The
        // shared direction keeps the faces together when the shader pushes them outwards.
        for (std::size_t i : twins)
            sum += mesh->normals()[i];
        // A vertex alone at its place keeps its normal untouched.
        if (twins.size() > 1)
            for (std::size_t i : twins)
                normals[i] = Normalized(sum);
    }
    mesh->setNormals(std::move(normals));
}

/*
 * Keeps groups of renderers that cast shadows, renders those near a centre through an orthographic
 * camera into a texture and lets a projector throw it onto the receiving layers. AddCast fills the
 * map of groups and wakes the rig; LateUpdate then moves the near casters to the camera's layer
 * and fits camera and projector around them, and AfterRender puts them back. Groups below level 2
 * get a blob from a pool that both rigs share. A caster's layer has to be restored before it is
 * recorded anew, which is why several paths lead to RestoreLayers.
 */
#include "client/avatar/shadows/XProjShadow.h"

#include "client/assets/XShader.h"
#include "client/core/LateOrder.h"
#include "client/core/PersistentObject.h"
#include "engine/assets/Resources.h"
#include "engine/device/Device.h"
#include "engine/objects/Layers.h"
#include "engine/objects/Register.h"
#include "engine/objects/Scene.h"
#include "engine/rendering/device/DebugDraw.h"
#include "engine/rendering/renderers/Renderer.h"

REGISTER(XProjShadow, Component)
{
    using Shadow = XProjShadow;
    c.ExecutionOrder(LateOrder::c_cameraRig); // once everyone has moved
    // Reading scene or gui makes the rig if there is none yet, so even a look from a script has
    // that effect.
    c.Property<&Shadow::scene>("scene");
    c.Property<&Shadow::gui>("gui");
    c.Property<&Shadow::destroyed>("isDestroy");
    c.Operation<Overload<std::int32_t, Renderer*, std::int32_t, Transform*>(&Shadow::AddCast)>("AddCast");
    c.Operation<Overload<Renderer*>(&Shadow::AddCast)>("AddCast");
    c.Operation<Overload<SceneObject*>(&Shadow::AddCast)>("AddCast");
    c.Operation<Overload<std::int32_t, Renderer*>(&Shadow::RemoveCast)>("RemoveCast");
    c.Operation<Overload<std::int32_t>(&Shadow::RemoveCast)>("RemoveCast");
    c.Operation<Overload<Renderer*>(&Shadow::RemoveCast)>("RemoveCast");
    c.Operation<Overload<SceneObject*>(&Shadow::RemoveCast)>("RemoveCast");
    c.Operation<&Shadow::Contains>("Contains");
    c.Operation<&Shadow::SetLight>("SetLight");
    c.Operation<Overload<Transform*>(&Shadow::SetDiraction)>("SetDiraction");
    c.Operation<Overload<Vector3>(&Shadow::SetDiraction)>("SetDiraction");
    c.Operation<&Shadow::SetStrength>("SetStrength");
    c.Operation<&Shadow::Clear>("Clear");
    c.Operation<&Shadow::CalcShadowBounds>("CalcShadowBounds");
    c.Property<&Shadow::shadowVisible, &Shadow::setShadowVisible>("shadowVisible");
    c.Static<&Shadow::simpleShadowSize>("simpleShadowSize");
    c.Field<&Shadow::shadowDistance>("shadowDistance", Marks::ReadWrite);
    c.Field<&Shadow::onlyShowMain>("onlyShowMain", Marks::ReadWrite);
    c.Field<&Shadow::textureSize>("textureSize", Marks::ReadWrite);
    c.Field<&Shadow::centerTransform>("centerTransform", Marks::ReadWrite);
}

namespace
{
constexpr float c_margin = 1; ///< around the casters, to each side

State<Ref<SceneObject>> m_Root;
State<Ref<Transform>> s_SimpleShaodw_Active, s_SimpleShaodw_Cache;
State<Ref<SceneObject>> s_oshadowGameObject;
State<bool> s_notLoadObject; ///< there is no blob to be had
State<bool> s_IsOver;        ///< the program ends

// Needs m_Root, which Make sets before its first call.
Transform* MakeHolder(const char* name)
{
    return SceneObject::Make(name, m_Root->transform())->transform();
}

// Asks the engine first and XShader second. The result can still be null.
Shader* FindShader(const char* name)
{
    Shader* shader = Shader::Find(name);
    return shader ? shader : XShader::GetShader(name);
}
} // namespace

XProjShadow* XProjShadow::scene()
{
    return Make(m_scene, "XProjShadow-scene");
}

XProjShadow* XProjShadow::gui()
{
    // Has to be asked before Make fills m_gui; afterwards a new rig looks like an old one.
    const bool isNew = !m_gui;
    XProjShadow* rig = Make(m_gui, "XProjShadow-gui");
    // OnCreate ignores all layers but ShadowsReceive. Clearing the bit of UIModel too lets the
    // shadow fall on both.
    if (rig && isNew) // the scenery of the interface is all of one layer
        rig->m_Projector->ignoredLayers &= ~Layers::Bit(Layers::Find("UIModel"));
    return rig;
}

// Returns the instance at hand, or makes it, along with the root and the blob holders if they are
// missing. After s_IsOver is set nothing new is made, so callers must reckon with null.
XProjShadow* XProjShadow::Make(State<Ref<XProjShadow>>& instance, const char* name)
{
    if (instance || s_IsOver)
        return instance;
    if (!m_Root)
    {
        const SceneObject* program = Scenes::FindObject("virad");
        m_Root = MakePersistentObject("XProjShadow", program ? program->transform() : nullptr);
        s_SimpleShaodw_Active = MakeHolder("SimpleShaodw_Active");
        s_SimpleShaodw_Cache = MakeHolder("SimpleShaodw_Cache");
    }
    instance = MakeHolder(name)->AddComponent<XProjShadow>();
    return instance;
}

// Builds camera and projector and leaves the rig inactive, to be woken by AddCast. The camera
// comes first because the projector copies its size and planes; the two must agree or the shadow
// would not fit its caster.
void XProjShadow::OnCreate()
{
    // Looks straight down until a light gives its direction.
    transform()->setLocalRotation(FromEuler(90, 0, 0));
    if (Device::facts.editor || Device::facts.platform == Platform::Windows)
        textureSize = 1024;

    m_Camera = AddComponent<Camera>();
    // Show turns camera and projector on, and only in frames that have casters.
    m_Camera->setEnabled(false);
    m_Camera->cullingMask = Layers::Bit(Layers::Find("ShadowsCast"));
    m_Camera->orthographic = true;
    m_Camera->clearMode = CameraClear::Color;
    m_Camera->backgroundColor = c_clear;
    m_Camera->nearPlane = 0.1f;
    m_Camera->farPlane = 500;
    m_Camera->setAspect(1);
    m_Camera->depth = -2;
    m_Camera->eventMask = 0;
    m_Camera->allowHdr = m_Camera->allowMsaa = m_Camera->useOcclusionCulling = false;

    m_Projector = AddComponent<Projector>();
    m_Projector->setEnabled(false);
    m_Projector->orthographic = true;
    m_Projector->orthographicSize = m_Camera->orthographicSize;
    m_Projector->nearPlane = m_Camera->nearPlane;
    m_Projector->farPlane = m_Camera->farPlane;
    m_Projector->ignoredLayers = ~Layers::Bit(Layers::Find("ShadowsReceive"));

    // The shaders may not be ready yet; in that case InitShader runs when XShader reports them.
    if (XShader::isInitSuccessful)
        InitShader();
    else
        XShader::onShaderInitFinish.Add(this, &XProjShadow::InitShader);
    sceneObject()->SetActive(false);
}

void XProjShadow::InitShader()
{
    m_Camera->SetReplacementShader(FindShader("X_Shader/A_Default/FastShadowsProjCollect"), "RenderType");
    Shader* shader = FindShader("X_Shader/A_Default/FastShadowsProj");
    if (!shader)
        return;
    // Its own, since each rig throws another picture.
    const Material* shared = XShader::GetMaterial("FastShadowsProj");
    m_ProjMaterial = shared ? shared->Copy() : New<Material>(shader);
    // The texture may not exist yet. CheckRenderTexture hands it over again once it is made.
    m_ProjMaterial->SetTexture("_ShadowTex", m_RenderTexture);
    m_Projector->material = m_ProjMaterial;
}

// Brings the texture in line with textureSize, which scripts may change at any time. The size is
// kept within 0 and 4096, so 5000 becomes 4096 and -1 becomes 0. At 0 there is no texture;
// LateUpdate then moves no caster and turns camera and projector off.
void XProjShadow::CheckRenderTexture()
{
    const int size = std::clamp(textureSize, 0, 4096);
    if (size == (m_RenderTexture ? m_RenderTexture->width() : 0))
        return;
    m_RenderTexture = nullptr;
    if (size > 0)
    {
        const bool isSmall = RenderTexture::Supports(RenderFormat::Argb4444);
        m_RenderTexture = New<RenderTexture>(
            RenderDescription{.width = size,
                              .height = size,
                              .format = isSmall ? RenderFormat::Argb4444 : RenderFormat::Default,
                              .samples = 4});
        m_RenderTexture->setName(name() + " RenderTexture");
        m_RenderTexture->wrapMode = TextureWrap::Clamp;
        m_RenderTexture->anisotropy = 0;
    }
    // Camera and material both hold the former texture, so each needs the new one.
    m_Camera->setTarget(m_RenderTexture);
    if (m_ProjMaterial)
        m_ProjMaterial->SetTexture("_ShadowTex", m_RenderTexture);
}

void XProjShadow::OnDestroy()
{
    // The end of either rig keeps Make from building another while the program shuts down.
    s_IsOver = true;
    RestoreLayers();
    m_RenderTexture = nullptr;
}

// Shadow casters

void XProjShadow::AddCast(std::int32_t id, Renderer* renderer, std::int32_t level, Transform* owner)
{
    if (!renderer)
        return;
    // Takes only this renderer out; others of the group stay.
    if (level <= 0)
        return RemoveCast(id, renderer);
    // An existing group is left in place, so its first owner stays until the group is erased,
    // while the level is overwritten for all its renderers.
    const auto [at, isNew] = m_CastShadowRenderers.try_emplace(id);
    ShadowObject& caster = at->second;
    if (isNew)
        caster.target = owner;
    caster.level = level;
    const auto isIt = [&](const ShadowObjectInfo& info) { return info.renderer == renderer; };
    // A second entry for one renderer would note the cast layer as the layer to go back to, and
    // the renderer would be stuck there.
    if (std::ranges::none_of(caster.renderers, isIt))
        caster.renderers.push_back({renderer});
    // While shadows are hidden the caster is only noted; setShadowVisible wakes the rig later.
    if (m_ShadowVisible)
        sceneObject()->SetActive(true);
}

// The renderer's own id names the group, which lets RemoveCast find it by the renderer alone.
void XProjShadow::AddCast(Renderer* renderer)
{
    if (renderer)
        AddCast(renderer->id(), renderer, 2, renderer->transform());
}

void XProjShadow::AddCast(SceneObject* object)
{
    if (object)
        object->ForEachInChildren<Renderer>(false, [&](Renderer& renderer) { AddCast(&renderer); });
}

// Besides the given renderer this drops entries whose renderer no longer exists. With a null
// renderer only those go.
void XProjShadow::RemoveCast(std::int32_t id, Renderer* renderer)
{
    const auto at = m_CastShadowRenderers.find(id);
    if (at == m_CastShadowRenderers.end())
        return;
    std::erase_if(at->second.renderers,
                  [&](ShadowObjectInfo& info)
                  {
                      if (info.renderer && info.renderer != renderer)
                          return false;
                      // RestoreLayers cannot reach an erased entry, so the layer has to go back
                      // now.
                      RestoreLayer(info);
                      return true;
                  });
    // Removing the whole group also returns its blob to the pool.
    if (at->second.renderers.empty())
        RemoveCast(id);
}

void XProjShadow::RemoveCast(std::int32_t id)
{
    const auto at = m_CastShadowRenderers.find(id);
    if (at == m_CastShadowRenderers.end())
        return;
    for (ShadowObjectInfo& info : at->second.renderers)
        RestoreLayer(info);
    // The group holds the reference to its blob; erasing it first would leave the blob standing
    // with nobody to move it.
    CacheSimpleShadow(at->second.simpleShadow);
    m_CastShadowRenderers.erase(at);
}

void XProjShadow::RemoveCast(Renderer* renderer)
{
    if (renderer)
        RemoveCast(renderer->id());
}

void XProjShadow::RemoveCast(SceneObject* object)
{
    if (object)
        object->ForEachInChildren<Renderer>(true, [&](Renderer& renderer) { RemoveCast(&renderer); });
}

void XProjShadow::Clear()
{
    sceneObject()->SetActive(false);
    // RemoveCast erases from the map, so the loop takes the first entry anew instead of keeping an
    // iterator.
    while (!m_CastShadowRenderers.empty())
        RemoveCast(m_CastShadowRenderers.begin()->first);
}

// Direction of the light

void XProjShadow::SetLight(Light* light)
{
    if (!light)
        return;
    SetDiraction(light->transform());
    // A light of strength 1 gives 0.6.
    SetStrength(light->shadowStrength - 0.4f);
}

void XProjShadow::SetDiraction(Transform* target)
{
    if (target)
        transform()->setLocalRotation(target->localRotation());
}

// Angles that are not finite leave the former direction in place.
void XProjShadow::SetDiraction(Vector3 degrees)
{
    if (IsFinite(degrees))
        transform()->setLocalRotation(FromEuler(degrees));
}

void XProjShadow::SetStrength(float v)
{
    if (m_ProjMaterial)
        m_ProjMaterial->SetFloat("_Strength", v);
}

// Acts only on a change. Switched on without casters, the rig wakes but LateUpdate shows nothing.
void XProjShadow::setShadowVisible(bool visible)
{
    if (std::exchange(m_ShadowVisible, visible) != visible)
        sceneObject()->SetActive(visible);
}

// Frame update

void XProjShadow::LateUpdate()
{
    CheckRenderTexture();
    // Has to precede the loop below, which would otherwise record the cast layer as a caster's
    // own.
    RestoreLayers(); // the last picture may never have been taken
    if (m_CastShadowRenderers.empty())
        return Show(false);
    // Without a centerTransform the search starts at the last centre, so the shadowed area follows
    // the casters as they walk.
    Vector3 from = centerTransform ? centerTransform->position() : m_Center;
    // The new place is stored in from because the loop below measures its distances from there
    // too.
    if (!CalcCenter(from) && !centerTransform)
        CalcCenter(from = AnyPlace()); // everyone has gone elsewhere

    static const int c_castLayer = Layers::Find("ShadowsCast");
    m_Bounds = {m_Center, c_zero};
    bool found = false;
    for (auto& [id, caster] : m_CastShadowRenderers)
    {
        if (caster.level < 2)
        {
            PlaceBlob(caster);
            continue;
        }
        // The group may have been at a lower level a frame ago and still have its blob.
        CacheSimpleShadow(caster.simpleShadow);
        for (ShadowObjectInfo& info : caster.renderers)
        {
            if (!m_RenderTexture || !info.renderer || !IsNear(info.renderer->transform(), from))
                continue;
            SceneObject& object = *info.renderer->sceneObject();
            // Read before the move, since this is the only record of where the object belongs.
            info.layer = object.layer();
            object.setLayer(c_castLayer);
            m_Bounds.Encapsulate(Bounds{object.transform()->position(), info.renderer->bounds().extents});
            found = true;
        }
    }
    // One value serves both: camera and projector run only if someone was moved, and only then has
    // RestoreLayers anything to do.
    Show(m_HasMovedLayers = found);
    if (!found)
        return;
    m_Bounds.extents += Vector3(c_margin);
    CalcShadowBounds(m_Center);
    if (DebugDraw::isShown)
        DebugDraw::Box(m_Bounds.center, m_Bounds.extents, {1, 0.92f, 0.016f, 1});
}

void XProjShadow::Show(bool shown)
{
    m_Camera->setEnabled(shown);
    m_Projector->setEnabled(shown);
}

// A missing target is never near; one at exactly shadowDistance still is.
bool XProjShadow::IsNear(const Transform* target, Vector3 from) const
{
    return target && glm::distance(target->position(), from) <= shadowDistance;
}

// Takes the middle of the box around the near owners of level 2, but the height of the highest.
// Owners at (0, 0, 0) and (4, 1, 2) give (2, 1, 1).
bool XProjShadow::CalcCenter(Vector3 from)
{
    constexpr float c_far = std::numeric_limits<float>::max();
    Vector3 least(c_far), most(-c_far);
    for (const auto& [id, caster] : m_CastShadowRenderers)
        if (caster.level >= 2 && IsNear(caster.target, from))
        {
            least = glm::min(least, caster.target->position());
            most = glm::max(most, caster.target->position());
        }
    // With nobody near, least is still above most, and m_Center keeps its last value.
    if (least.x > most.x)
        return false;
    m_Center = {(least.x + most.x) / 2, most.y, (least.z + most.z) / 2};
    return true;
}

Vector3 XProjShadow::AnyPlace() const
{
    for (const auto& [id, caster] : m_CastShadowRenderers)
        if (caster.level >= 2 && caster.target)
            return caster.target->position();
    return m_Center;
}

// Works on the extents in m_Bounds, so LateUpdate fills them first. The rig stands back by half
// the far plane, 250 of 500, which puts the centre in the middle of the depth range. Extents of
// (2, 2, 2) give a size of sqrt(4 + 1 + 4) = 3, height counting for less than width.
void XProjShadow::CalcShadowBounds(Vector3 center)
{
    const Vector3 half = m_Bounds.extents;
    transform()->setPosition(center - transform()->forward() * (m_Camera->farPlane / 2));
    m_Camera->orthographicSize = m_Projector->orthographicSize =
        std::sqrt(half.x * half.x + half.y * half.y / 4 + half.z * half.z);
    m_Bounds.center = center;
}

// The picture is taken, so the casters return to their layers at once for whatever is rendered
// next.
void XProjShadow::AfterRender()
{
    RestoreLayers();
}

// OnDisable gave the blobs away; this brings them back without waiting for the next LateUpdate.
void XProjShadow::OnEnable()
{
    for (auto& [id, caster] : m_CastShadowRenderers)
        if (caster.level < 2)
            PlaceBlob(caster);
}

void XProjShadow::OnDisable()
{
    // If the rig goes off between LateUpdate and the picture, AfterRender does not come to do
    // this.
    RestoreLayers();
    for (auto& [id, caster] : m_CastShadowRenderers)
        CacheSimpleShadow(caster.simpleShadow); // nobody moves it meanwhile
}

void XProjShadow::RestoreLayer(ShadowObjectInfo& info)
{
    // The exchange leaves -1 behind, so a second call does nothing and cannot undo a layer set
    // since.
    if (const int layer = std::exchange(info.layer, -1); layer != -1 && info.renderer)
        info.renderer->sceneObject()->setLayer(layer);
}

void XProjShadow::RestoreLayers()
{
    if (!std::exchange(m_HasMovedLayers, false))
        return;
    for (auto& [id, caster] : m_CastShadowRenderers)
        for (ShadowObjectInfo& info : caster.renderers)
            RestoreLayer(info);
}

// Round shadows without a projector

void XProjShadow::PlaceBlob(ShadowObject& caster)
{
    const auto isShown = [](const ShadowObjectInfo& info)
    { return info.renderer && info.renderer->isActiveAndEnabled(); };
    // A group without an owner, or with no renderer to be seen, gives its blob back until that
    // changes.
    if (!caster.target || std::ranges::none_of(caster.renderers, isShown))
        return CacheSimpleShadow(caster.simpleShadow);
    // Blobs from the pool go first; a new one is made only when the pool is empty.
    if (!caster.simpleShadow && s_SimpleShaodw_Cache && s_SimpleShaodw_Cache->childCount() > 0)
    {
        caster.simpleShadow = s_SimpleShaodw_Cache->GetChild(0);
        caster.simpleShadow->SetParent(s_SimpleShaodw_Active, false);
        caster.simpleShadow->sceneObject()->SetActive(true);
    }
    else if (!caster.simpleShadow && !s_notLoadObject)
    {
        if (!s_oshadowGameObject)
            s_oshadowGameObject = Resources::Load<SceneObject>("SimpleShadow/SimpleShadow_Mesh");
        // A failed load is remembered, or it would be tried again in each frame for each such
        // group.
        s_notLoadObject = !s_oshadowGameObject;
        if (s_notLoadObject)
            return;
        caster.simpleShadow = Instantiate(s_oshadowGameObject.get(), s_SimpleShaodw_Active)->transform();
        // Only a new blob is scaled. One from the pool keeps the size it was made with.
        caster.simpleShadow->setLocalScale(Vector3(simpleShadowSize));
    }
    if (caster.simpleShadow)
        caster.simpleShadow->setPosition(caster.target->position());
}

// Takes the caller's reference and clears it, so that one blob cannot serve a group and lie in the
// pool at once. Calling it without a blob does nothing.
void XProjShadow::CacheSimpleShadow(Ref<Transform>& blob)
{
    if (!blob)
        return;
    blob->sceneObject()->SetActive(false);
    blob->SetParent(s_SimpleShaodw_Cache, false);
    blob = nullptr;
}

/*
 * Changes the look of a model's materials while remembering the template's, so that the look can
 * be undone. Initialize records the renderers with their shared materials and sorting order, and
 * the updates of shader, keywords, light and colour walk that record, so they do nothing before it
 * has run. They change the materials that BodyMaterials gives for a renderer and use the recorded
 * ones as the reference. Reset restores the record and empties it, after which Initialize can run
 * again. A second component sets the quality keyword by itself, when it is enabled and whenever
 * the quality level changes, through the same MaterialKeyword.
 */
#include "client/fight/looks/XMaterialComponent.h"

#include "client/assets/XShader.h"
#include "client/core/ShownIn.h"
#include "client/core/XUtility.h"
#include "client/fight/looks/BodyMaterials.h"
#include "engine/objects/Register.h"
#include "engine/objects/SceneObject.h"
#include "engine/rendering/renderers/ParticleRenderer.h"
#include "engine/rendering/renderers/SkinnedMeshRenderer.h"

REGISTER(XMaterialComponent, Component)
{
    using M = XMaterialComponent;
    c.Field<&M::uiShow>("uiShow");
    c.Field<&M::foceLowQuality>("foceLowQuality");
    c.Field<&M::isUpdateOrder>("isUpdateOrder");
    c.Operation<&M::Initialize>("Initialize");
    c.Operation<&M::Reset>("Reset");
    c.Operation<&M::UpdateMaterialShader>("UpdateMaterialShader");
    c.Operation<&M::UpdateMaterialKeyword>("UpdateMaterialKeyword");
    c.Operation<&M::UpdateMaterialLight>("UpdateMaterialLight");
    c.Operation<&M::UpdateMaterialColor>("UpdateMaterialColor");
    c.Operation<&M::UpdateHairColor>("UpdateHairColor");
    c.Operation<&M::ChangeHairMaterial>("ChangeHairMaterial");
}

void XMaterialComponent::Initialize()
{
    // Further calls do nothing until Reset, since a second record would take changed materials for
    // the template's.
    if (std::exchange(m_IsInitialize, true))
        return;
    // Skips renderers that are hidden within the model. The model itself may still be hidden.
    std::vector<Renderer*> found;
    sceneObject()->ForEachInChildren<Renderer>(true,
                                               [&](Renderer& renderer)
                                               {
                                                   if (IsShownIn(*transform(), *renderer.transform()))
                                                       found.push_back(&renderer);
                                               });
    // Particles are left out unless they are all there is, so the renderers have to be counted
    // before any is recorded. A mesh with one particle renderer thus counts as a single renderer
    // for ForOnly.
    for (Renderer* renderer : found)
        if (found.size() == 1 || !dynamic_cast<ParticleRenderer*>(renderer))
            m_MaterialInfos.push_back({renderer, renderer->sharedMaterials(), renderer->sortingOrder});
}

// Renderers destroyed in the meantime are skipped. The hair material is let go only after the
// renderer has its old materials back.
void XMaterialComponent::Reset()
{
    for (const MaterialInfo& info : std::exchange(m_MaterialInfos, {}))
        if (info.renderer)
        {
            info.renderer->setSharedMaterials(info.sharedMaterials);
            info.renderer->sortingOrder = info.sortingOrder;
        }
    m_hairLoad.Drop();
    m_hairMaterial = nullptr;
    m_IsInitialize = false;
}

// Calls act with a renderer's own material and the template's at the same index. If the lists
// differ in length the surplus is ignored, as are empty slots.
template <class F>
void XMaterialComponent::ForEach(F&& act)
{
    for (const MaterialInfo& info : m_MaterialInfos)
    {
        if (!info.renderer)
            continue;
        const std::vector<Ref<Material>>& own = BodyMaterials::Of(*info.renderer);
        for (std::size_t i = 0; i < own.size() && i < info.sharedMaterials.size(); ++i)
            if (own[i] && info.sharedMaterials[i])
                act(*own[i], *info.sharedMaterials[i]);
    }
}

// For changes that make sense only when the model has exactly one recorded renderer. With none or
// several, nothing happens.
template <class F>
void XMaterialComponent::ForOnly(F&& act)
{
    if (m_MaterialInfos.size() == 1)
        ForEach(act);
}

// Shaders

static Shader* ShaderFor(const Material& shared, const std::string& replacement, const std::string& ending)
{
    // Without any names the template's shader is the answer, which is how a replaced one is
    // undone.
    if (!shared.shader() || (replacement.empty() && ending.empty()))
        return shared.shader();
    const std::string& own = shared.shader()->name();
    // The ending is added to the replacement or, without one, to the template's shader name: "S"
    // with the ending "_x" gives "S_x".
    const std::string name = (replacement.empty() ? own : replacement) + ending;
    Shader* found = name == own ? nullptr : XShader::GetShader(name);
    return found;
}

// Returns whether at least one material got another shader. Materials for which no shader is
// found, or which have it already, keep their render queue too.
bool XMaterialComponent::UpdateMaterialShader(const std::string& repShaderName,
                                              const std::string& extShaderName)
{
    constexpr int c_behind = 1999; // before all that hides it
    bool isChanged = false, isBehind = false, wasBehind = false;
    ForEach(
        [&](Material& own, const Material& shared)
        {
            Shader* shader = ShaderFor(shared, repShaderName, extShaderName);
            if (!shader || shader == own.shader())
                return;
            // Has to be read before the queue is overwritten below.
            wasBehind |= own.renderQueue() == c_behind;
            own.setShader(shader);
            // Only templates with a queue from 2000 up are moved behind: 2450 becomes 1999, while
            // 1500 stays 1500.
            const bool isXray = extShaderName == c_xray && shared.renderQueue() >= 2000;
            own.setRenderQueue(isXray ? c_behind : shared.renderQueue());
            isBehind |= isXray;
            isChanged = true;
        });
    // Sorting order belongs to the renderer, not the material, so one material behind sets it to 0
    // for all recorded renderers. It returns to the recorded values once a change leaves none
    // behind.
    if (isBehind || wasBehind)
        for (const MaterialInfo& info : m_MaterialInfos)
            if (info.renderer)
                info.renderer->sortingOrder = isBehind ? 0 : info.sortingOrder;
    return isChanged;
}

// Quality and light

void XMaterialComponent::UpdateMaterialKeyword()
{
    // foceLowQuality is passed as materialAutoQuality: outside the UI, true lets the level decide
    // and false gives "_QUALITY_LOW".
    ForEach([&](Material& own, const Material&)
            { XAvatarPartMaterialQuality::MaterialKeyword(own, uiShow, foceLowQuality); });
}

void XMaterialComponent::UpdateMaterialLight(bool enabled, Vector3 dir, Color color)
{
    static const PropertyId s_enabled("_EnabledCustomLight"), s_color("_LightColor"),
        s_direction("_LightDir");
    ForEach(
        [&](Material& own, const Material&)
        {
            // Materials without this switch are left alone entirely. The others get direction and
            // colour even when the light is being turned off.
            if (!own.HasProperty(s_enabled))
                return;
            own.SetFloat(s_enabled, enabled);
            if (own.HasProperty(s_direction))
                own.SetVector(s_direction, {dir, 0});
            if (own.HasProperty(s_color))
                own.SetColor(s_color, color);
        });
}

// Colours

static const PropertyId c_dyed("_MULTICOLOR"), c_mask("_MultiColorMask");
// Indexed by the part number of UpdateMaterialColor, so 0 is "_MultiColorR" and 2 is
// "_MultiColorB".
static const PropertyId c_channels[] = {"_MultiColorR", "_MultiColorG", "_MultiColorB"};

// An undyed source changes nothing, so dyes that the target already has remain.
void XMaterialComponent::CopyDyes(const Material& from, Material& to)
{
    if (!from.IsKeywordEnabled(c_dyed))
        return;
    to.EnableKeyword(c_dyed);
    to.SetTexture(c_mask, from.GetTexture(c_mask));
    for (const PropertyId channel : c_channels)
        to.SetVector(channel, from.GetVector(channel));
}

void XMaterialComponent::UpdateMaterialColor(std::int32_t part, std::uint32_t color)
{
    if (part < 0 || part >= std::ssize(c_channels))
        return;
    ForOnly(
        [&](Material& own, const Material&)
        {
            // The keyword covers all three channels, so 0 for one part turns off the dye of the
            // whole material. The channel colours themselves stay set.
            if (color == 0)
                return own.DisableKeyword(c_dyed);
            own.EnableKeyword(c_dyed);
            if (own.HasProperty(c_channels[part]))
                own.SetColor(c_channels[part], XUtility::ColorOf(color));
        });
}

void XMaterialComponent::UpdateHairColor(std::uint32_t colorStr)
{
    if (colorStr == 0 || m_MaterialInfos.size() != 1)
        return;
    // A single material is taken to be the hair. Among several, only those whose shader name ends
    // in "Hair" are coloured.
    const bool isOnly = m_MaterialInfos[0].sharedMaterials.size() == 1;
    ForOnly(
        [&](Material& own, const Material&)
        {
            if (isOnly || (own.shader() && own.shader()->name().ends_with("Hair")))
                own.setColor(XUtility::ColorOf(colorStr));
        });
}

void XMaterialComponent::ChangeHairMaterial(const std::string& name)
{
    m_hairLoad.Run(LoadHairMaterial(name));
}

// The name is taken by value because the routine goes on after the caller's string may be gone.
Ref<Routine> XMaterialComponent::LoadHairMaterial(std::string name)
{
    constexpr int c_afterTheRest = 3001;
    AssetManagement::HeldAsset<Material> loaded;
    co_await loaded.Load(std::move(name));
    // Tested after the wait, during which Reset may have emptied the record or the renderer may
    // have been destroyed.
    if (!loaded || m_MaterialInfos.size() != 1 || !m_MaterialInfos[0].renderer)
        co_return;
    Renderer& renderer = *m_MaterialInfos[0].renderer;
    renderer.setSharedMaterial(loaded.get());
    if (isUpdateOrder)
        renderer.material()->setRenderQueue(c_afterTheRest);
    // Held from here on, as the renderer uses it. The previous one is replaced only now that the
    // renderer has let go of it. The record isn't touched, so Reset still restores the template's
    // material.
    m_hairMaterial = std::move(loaded);
}

// Quality setting of characters

REGISTER(XAvatarPartMaterialQuality, Component)
{
    using Q = XAvatarPartMaterialQuality;
    c.Field<&Q::isUI>("isUI");
    c.Field<&Q::materialAutoQuality>("materialAutoQuality");
    c.Operation<&Q::MaterialQualityUpdate>("MaterialQualityUpdate");
}

// In the UI, levels above 2 give high and the rest middle, never low. Elsewhere, with
// materialAutoQuality, level 3 gives middle, 4 and up high, and less low; without it the result is
// low.
void XAvatarPartMaterialQuality::MaterialKeyword(Material& mat, bool isUI, bool materialAutoQuality)
{
    const auto level = static_cast<std::int32_t>(
        QualityManager::GetCustomQuality(GLOBAL_AVATAR_QUALITY, QualityManager::currentLevel()));
    const char* wanted = "_QUALITY_LOW";
    if (isUI)
        wanted = level > 2 ? "_QUALITY_HIGH" : "_QUALITY_MIDDLE";
    else if (materialAutoQuality && level >= 3)
        wanted = level > 3 ? "_QUALITY_HIGH" : "_QUALITY_MIDDLE";
    // The other two are turned off explicitly, so exactly one of the three is on afterwards.
    for (const char* keyword : {"_QUALITY_HIGH", "_QUALITY_MIDDLE", "_QUALITY_LOW"})
        if (keyword == std::string_view(wanted))
            mat.EnableKeyword(keyword);
        else
            mat.DisableKeyword(keyword);
}

void XAvatarPartMaterialQuality::OnEnable()
{
    QualityManager::onChange.Add(this, &XAvatarPartMaterialQuality::OnGloableQuality);
    // Catches up with changes of level that came while the component was disabled and not
    // listening.
    MaterialQualityUpdate();
}

void XAvatarPartMaterialQuality::OnDisable()
{
    QualityManager::onChange.Remove(this, &XAvatarPartMaterialQuality::OnGloableQuality);
}

void XAvatarPartMaterialQuality::OnGloableQuality(QualityManager::QualityLevel, QualityManager::QualityLevel)
{
    MaterialQualityUpdate();
}

void XAvatarPartMaterialQuality::MaterialQualityUpdate()
{
    // Covers just the one skinned renderer that the search returns, and needs no Initialize.
    if (auto* renderer = sceneObject()->GetComponentInChildren<SkinnedMeshRenderer>())
        for (const Ref<Material>& own : BodyMaterials::Of(*renderer))
            if (own)
                MaterialKeyword(*own, isUI, materialAutoQuality);
}

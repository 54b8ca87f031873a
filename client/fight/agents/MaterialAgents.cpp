/*
 * Changes how a renderer's body looks, either by setting values on the materials it has and
 * putting the old ones back, or by dressing it in copies of another material through
 * BodyMaterials. An agent works on the renderer given to setRenderer and resets itself before it
 * takes another. Looks that need an asset are put on by a routine run through m_load, so the body
 * may change some time after the call. Timed effects advance in Update alone, so it has to be
 * called each frame.
 */
#include "client/fight/agents/MaterialAgents.h"

#include "client/assets/XShader.h"
#include "client/fight/looks/XMaterialComponent.h"
#include "client/fight/tick/FightCallUtil.h"
#include "engine/objects/Register.h"

using namespace VIrad::Scene;
using VIrad::Fight::Util::FtTime;

REGISTER(EtBodyAgent, Counted)
{
    c.Property<&EtBodyAgent::renderer, &EtBodyAgent::setRenderer>("renderer");
    c.Operation<&EtBodyAgent::Reset>("Reset");
    c.Operation<&EtBodyAgent::Clean>("Clean");
}

void EtBodyAgent::setRenderer(Renderer* renderer)
{
    if (renderer == m_renderer)
        return;
    // Reset works on m_renderer, so the old body gets its look back only while the pointer still
    // names it.
    Reset();
    m_renderer = renderer;
}

void EtBodyAgent::Clean()
{
    Reset();
    m_renderer = nullptr;
}

// Replaced materials

REGISTER(EtBodyMaterial, EtBodyAgent) {}

void EtBodyMaterial::Wear(Material& material)
{
    if (m_renderer)
        m_worn = BodyMaterials::PutOn(*m_renderer, *this, material);
}

void EtBodyMaterial::TakeOff()
{
    // Emptied even without a renderer, because an empty worn() is what lets PlayDissovle and
    // PlayGhostEye start again.
    m_worn.clear();
    if (m_renderer)
        BodyMaterials::TakeOff(*m_renderer, *this);
}

// Flash of a hit

REGISTER(EtReflectiveAgent, EtBodyAgent)
{
    using A = EtReflectiveAgent;
    c.Constructor<>();
    c.Operation<&A::PlayHitWither>("PlayHitWither", {0.5, 0.3});
    c.Operation<&A::OnReflective>("OnReflective", {2.0});
    c.Operation<&A::CanelReflective>("CanelReflective");
    c.Operation<&A::Update>("Update");
}

void EtReflectiveAgent::DoReflective(Color colora, float range)
{
    if (!m_renderer)
        return;
    for (const Ref<Material>& material : BodyMaterials::Materials(m_renderer->materials()))
    {
        const bool canFlash = material && material->HasProperty("_ColorRange");
        if (!canFlash && !(material && material->HasProperty("_DiffuseScatteringColor")))
            continue;
        const Look flash{
            material, canFlash ? "_FlashColor" : "_DiffuseScatteringColor", colora,
            canFlash ? Numbers{{"_ColorRange", range}, {"_MatCapPower", 3}}
                     : Numbers{{"_DiffuseScatteringOffset", 0.1f}, {"_DiffuseScatteringExponent", 9}}};
        // Saved once for each material until the flash is cancelled. When green follows red, the
        // red values are not taken for the original ones.
        if (std::ranges::find(m_before, material, &Look::material) == m_before.end())
        {
            Look before{material, nullptr, {}, {{"_ColorRange", 0}}}; // without which the rest is not seen
            if (!canFlash)
            {
                // Copying the flash gives the property names to save; its colour and numbers are
                // then replaced by what the material has now.
                before = flash;
                before.color = material->GetColor(flash.colorName);
                for (auto& [name, value] : before.numbers)
                    value = material->GetFloat(name);
            }
            m_before.push_back(std::move(before));
        }
        flash.PutOn();
    }
}

void EtReflectiveAgent::Look::PutOn() const
{
    if (colorName)
        material->SetColor(colorName, color);
    for (const auto& [name, value] : numbers)
        if (material->HasProperty(name))
            material->SetFloat(name, value);
}

void EtReflectiveAgent::CanelReflective()
{
    breflective = false;
    // The list is emptied first, so a second cancel changes nothing and the next flash saves
    // afresh.
    for (const Look& before : std::exchange(m_before, {}))
        if (before.material)
            before.PutOn();
}

void EtReflectiveAgent::PlayHitWither(float power, float time)
{
    // A colour held by OnReflective wins over a hit.
    if (breflective)
        return;
    DoReflective(c_white, power);
    // A point in time, not a duration: a hit at 10 with 0.3 ends at the first Update past 10.3.
    autoClearTime = FtTime::time + time;
}

void EtReflectiveAgent::OnReflective(std::int32_t colorT, float range)
{
    constexpr Color c_red(1, 0, 0, 1), c_green(0, 1, 0, 1), c_yellow(1, 235 / 255.0f, 4 / 255.0f, 1);
    breflective = true;
    DoReflective(colorT == 1 ? c_red : colorT == 2 ? c_green : colorT == 3 ? c_yellow : c_white, range);
}

void EtReflectiveAgent::Update(float, float time)
{
    if (autoClearTime > 0 && time > autoClearTime)
        Reset();
}

void EtReflectiveAgent::Reset()
{
    CanelReflective();
    autoClearTime = 0;
}

// Dissolving

REGISTER(EtDeadDissolveAgent, EtBodyMaterial)
{
    using A = EtDeadDissolveAgent;
    c.Constructor<>();
    c.Operation<&A::PlayDissovle>("PlayDissovle");
    c.Operation<[](A& a) { a.PlayDissovle(Color(0)); }>("PlayDissovle");
    c.Operation<&A::Update>("Update");
    c.Operation<&A::CanelReflective>("CanelReflective");
}

void EtDeadDissolveAgent::PlayDissovle(Color color)
{
    if (!worn().empty() || !m_renderer)
        return;
    if (color != Color(0))
        pColor = color;
    m_load.Run(Load());
}

Ref<Routine> EtDeadDissolveAgent::Load()
{
    if (!m_pattern)
        co_await m_pattern.Load("Custom_DissolveEffect.mat");
    // Asked again after the wait, as the load may have failed or Clean may have taken the renderer
    // away.
    if (!m_pattern || !m_renderer)
        co_return;
    Wear(*m_pattern);
    // Both lists are read by the same index, so each copy gets the dyes of the material it
    // replaces.
    const BodyMaterials::Materials& own = BodyMaterials::Of(*m_renderer);
    for (std::size_t i = 0; i < worn().size(); ++i)
        if (Material* dissolving = worn()[i])
        {
            XMaterialComponent::CopyDyes(*own[i], *dissolving);
            dissolving->SetColor("_DissolveEdgeColor", pColor);
        }
}

void EtDeadDissolveAgent::Update(float deltaTime, float)
{
    constexpr float c_seconds = 2;
    if (worn().empty() || autoTime >= 1)
        return;
    // Goes from 0 to 1 in two seconds: a frame of 0.02 s adds 0.01.
    autoTime += deltaTime / c_seconds;
    for (const Ref<Material>& dissolving : worn())
        if (dissolving)
            dissolving->SetFloat("_DissolveThreshold", autoTime);
}

void EtDeadDissolveAgent::Reset()
{
    // Dropped before TakeOff, so that a load under way does not dress the body again.
    m_load.Drop();
    autoTime = 0;
    TakeOff();
}

// Ghost and stone looks

REGISTER(EtGhostEyeAgent, EtBodyMaterial)
{
    c.Constructor<>();
    c.Operation<&EtGhostEyeAgent::PlayGhostEye>("PlayGhostEye");
}

void EtGhostEyeAgent::PlayGhostEye()
{
    Shader* shader = !worn().empty() ? nullptr : XShader::GetShader("X_Shader/D_Effect/GhostEye");
    if (shader)
        Wear(*New<Material>(shader));
}

REGISTER(EtStoneAgent, EtBodyMaterial)
{
    c.Constructor<>();
    c.Operation<&EtStoneAgent::IntoStoneState>("IntoStoneState");
    c.Operation<&EtStoneAgent::OutStoneState>("OutStoneState");
}

void EtStoneAgent::IntoStoneState(const std::string& name)
{
    m_load.Run(Load(name + ".mat"));
}

// The name is taken by value, since the routine may go on after the caller's string is gone.
Ref<Routine> EtStoneAgent::Load(std::string name)
{
    if (!m_pattern) // the first one stays
        co_await m_pattern.Load(std::move(name));
    if (m_pattern)
        Wear(*m_pattern);
}

void EtStoneAgent::Reset()
{
    m_load.Drop();
    TakeOff();
}
